/*
 * Wraps a QMediaPlayer and turns its signals into progress in seconds, state numbers and error
 * texts. Calls go straight to the player, and what comes of them is told by signals.
 */
#include "LinkEngine/zelpainteraudioplayer.h"

#include <QMediaPlayer>
#include <QUrl>
#include <QWidget>

// In milliseconds, so about five reports a second.
static const int progressInterval = 200;

ZelPainterAudioPlayer::ZelPainterAudioPlayer(QWidget *parent)
    : QObject(parent)
    , m_player(new QMediaPlayer(this))
{
    m_player->setNotifyInterval(progressInterval);
    // State has the same numbers as QMediaPlayer's states, so the value is passed on unchanged.
    connect(m_player, &QMediaPlayer::stateChanged, this,
            [this](QMediaPlayer::State state) { emit playStateChange(state); });
    // The division cuts off: 1999 ms is told as 1, and the same second is told several times.
    connect(m_player, &QMediaPlayer::positionChanged, this, [this](qint64 position) {
        // One more comes after a pause.
        if (m_player->state() == QMediaPlayer::PlayingState)
            emit playedDurationChanged(quint32(position / 1000));
    });
    connect(m_player, QOverload<QMediaPlayer::Error>::of(&QMediaPlayer::error), this, [this] {
        emit errorTrigger(m_player->errorString());
        // A missing file changes no state.
        emit playStateChange(Stopped);
    });
}

ZelPainterAudioPlayer::~ZelPainterAudioPlayer()
{
    // It would tell of its end, while its owner goes as well.
    m_player->disconnect(this);
}

void ZelPainterAudioPlayer::setFileLocation(const QString &address)
{
    m_player->setMedia(QUrl(address));
}

void ZelPainterAudioPlayer::start()
{
    m_player->play();
}

void ZelPainterAudioPlayer::pause()
{
    m_player->pause();
}

void ZelPainterAudioPlayer::stop()
{
    m_player->stop();
}

int ZelPainterAudioPlayer::position() const
{
    return int(m_player->position());
}
