/*
 * Draws a sound card and drives its player through clicks, host answers and player signals. A
 * click either asks the host for the address, whose answer then starts the sound, or starts or
 * pauses the player directly. The player is made at the first start and kept, so that a pause
 * doesn't lose the position. Its signals update the playing flag and the shown seconds, from which
 * painting picks the button and the text. A timer changes the level picture independently of the
 * sound.
 */
#include "zelx/zelxaudio.h"

#include "LinkEngine/zelpainteraudioplayer.h"
#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"
#include "zelpainterlog.h"

#include <QPainter>
#include <QRandomGenerator>

namespace {

// The size for which the coordinates in paint() are written; the real size only scales them.
const QSizeF cardSize(128, 42);
const int levelPictures = 6;
const int levelInterval = 200;
/** From here on the time takes the place of the levels. */
const quint32 longSound = 3600;

void drawSvg(QPainter *painter, const QString &name, const QRectF &rect)
{
    ZelPainterHelper::paintSvg(painter, QStringLiteral(":/images/homework/%1.svg").arg(name), rect);
}

} // namespace

ZelXAudio::ZelXAudio(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXCard(scene, parent, ShapeAudio, cardSize)
{}

ZelXAudio::~ZelXAudio()
{
    // The player has no parent, so the card must delete it.
    delete m_player;
}

// The base class makes the copy, and the cast is unchecked: it must be a ZelXAudio. The copy shows
// its full length, even if the original is in the middle of playing.
ZelXShape *ZelXAudio::clone()
{
    auto *copy = static_cast<ZelXAudio *>(ZelXCard::clone());
    if (copy)
        copy->onFileChanged();
    return copy;
}

void ZelXAudio::onFileChanged()
{
    m_shownSeconds = m_duration;
    update();
}

void ZelXAudio::setAudioInfo(QPointF centre, const QString &fileId, const QString &url, const QString &fileName,
                             quint32 durationMs)
{
    setFile(centre, fileId, url, fileName, durationMs);
}

void ZelXAudio::setFileInfo(const QString &url, const QString &fileName, quint32 durationMs)
{
    m_url = url;
    m_fileName = fileName;
    // Milliseconds become whole seconds, 65400 giving 65. A sound shorter than a second gives 0
    // and still counts as unknown, so a later call may set it again.
    if (m_duration == 0) {
        m_duration = durationMs / 1000;
        m_shownSeconds = m_duration;
    }
    update();
}

void ZelXAudio::setUrlAndPlay(const QString &url)
{
    m_url = url;
    // Cards with the same file get the same answer, but only one whose click is pending starts. An
    // existing player keeps the address it was made with.
    if (m_playRequested && !m_player)
        startPlayer();
}

void ZelXAudio::togglePlay()
{
    // Under way means requested and either handed to a player or still waiting for the address. If
    // setFileInfo() has brought the address since the request, there is no player yet, and this
    // click starts the sound instead of cancelling.
    const bool isUnderWay = m_playRequested && (m_player || m_url.isEmpty());
    // Must be set before the host is asked: setUrlAndPlay() may run inside the signal and tests
    // it. A second click while waiting withdraws the request, and the answer then only stores the
    // address.
    m_playRequested = !isUnderWay;
    update();
    if (m_url.isEmpty()) {
        if (ZelGraphicsView *view = getView())
            emit view->requestHomeworkFile(m_fileId);
    } else if (isUnderWay) {
        stopStatusTimer();
        // The address is known here, so being under way implies that a player exists.
        m_player->pause();
    } else {
        startStatusTimer();
        // A card at rest shows its length and has to count from 0; one paused at 12 of 40 seconds
        // keeps its 12.
        if (m_shownSeconds == m_duration)
            m_shownSeconds = 0;
        startPlayer();
    }
}

void ZelXAudio::stopPlay()
{
    m_isPlaying = false;
    m_playRequested = false;
    stopStatusTimer();
    update();
    if (m_player)
        m_player->pause();
}

void ZelXAudio::startPlayer()
{
    if (!m_player) {
        const QUrl address = fileAddress(m_url);
        if (address.isEmpty()) {
            qCWarning(logBoard) << "sound neither on the web nor in the storage" << m_url;
            // Takes the request back, so that the next click counts as a new start.
            onPlayStateChange(ZelPainterAudioPlayer::Stopped);
            return;
        }
        m_player = new ZelPainterAudioPlayer(nullptr);
        connect(m_player, &ZelPainterAudioPlayer::playedDurationChanged, this, &ZelXAudio::onPlayedDurationChanged);
        connect(m_player, &ZelPainterAudioPlayer::errorTrigger, this, &ZelXAudio::onErrorTrigger);
        connect(m_player, &ZelPainterAudioPlayer::playStateChange, this, &ZelXAudio::onPlayStateChange);
        m_player->setFileLocation(address.toString());
    }
    m_player->start();
}

void ZelXAudio::onPlayedDurationChanged(uint)
{
    // After a stop, or once the end is reached, a late report would otherwise show the card as
    // playing again.
    if (!m_playbackActive)
        return;
    m_isPlaying = true;
    // The position is cut to whole seconds, 12700 giving 12. The signal's own argument isn't used.
    m_shownSeconds = quint32(m_player->position() / 1000);
    if (m_shownSeconds == m_duration)
        m_playbackActive = false;
    update();
}

void ZelXAudio::onErrorTrigger(QString error)
{
    qCWarning(logBoard) << "sound can't be played" << error;
}

void ZelXAudio::onPlayStateChange(int state)
{
    switch (state) {
    case ZelPainterAudioPlayer::Stopped:
        m_isPlaying = m_playRequested = m_playbackActive = false;
        m_shownSeconds = m_duration;
        stopStatusTimer();
        break;
    case ZelPainterAudioPlayer::Playing:
        m_isPlaying = m_playbackActive = true;
        m_shownSeconds = quint32(m_player->position() / 1000);
        break;
    case ZelPainterAudioPlayer::Paused:
        m_playbackActive = true;
        m_isPlaying = false;
        stopStatusTimer();
        break;
    default:
        break;
    }
    update();
}

void ZelXAudio::startStatusTimer()
{
    // 0 stands for no timer. The test keeps a second start from leaving behind a timer that nobody
    // can kill.
    if (m_timerId == 0)
        m_timerId = startTimer(levelInterval);
}

void ZelXAudio::stopStatusTimer()
{
    if (m_timerId != 0)
        killTimer(m_timerId);
    m_timerId = 0;
}

void ZelXAudio::timerEvent(QTimerEvent *event)
{
    // Gives 0 to 5, the numbers at the end of the picture names.
    m_levels = QRandomGenerator::global()->bounded(levelPictures);
    QObject::timerEvent(event);
    update();
}

QString ZelXAudio::shownTime() const
{
    const int seconds = int(m_shownSeconds);
    // A value too large for int comes out negative, as 4294967295 does as -1; the length is shown
    // instead.
    return durationText(seconds < 0 ? int(m_duration) : seconds);
}

void ZelXAudio::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (!m_drawFinished)
        return;
    painter->save();
    painter->setRenderHints(QPainter::SmoothPixmapTransform | QPainter::TextAntialiasing | QPainter::Antialiasing);
    const double sx = m_width / cardSize.width();
    const double sy = m_height / cardSize.height();
    const auto scaled = [sx, sy](double x, double y, double width, double height) {
        // On a card of 256 by 84 both factors are 2, and the button at (4, 4, 28, 28) is drawn at
        // (8, 8, 56, 56).
        return QRectF(x * sx, y * sy, width * sx, height * sy);
    };
    drawSvg(painter, "audiomask", boundingRect());
    drawSvg(painter, m_isPlaying ? "audiopause" : "audioplay", scaled(4, 4, 28, 28));

    const bool isLong = m_duration >= longSound;
    if (!isLong)
        drawSvg(painter, QStringLiteral("audio/audiostatus%1").arg(m_levels), scaled(40, 6, 33, 24));
    QFont font = painter->font();
    // Qt needs a pixel size above 0, but a card less than 3 high would give 0.
    font.setPixelSize(std::max(1, int(14 * sy)));
    painter->setFont(font);
    painter->setPen(Qt::white);
    // The text is a little wider than its place, but not than the bubble.
    painter->drawText(scaled(isLong ? 56 : 80, 8, isLong ? 48 : 37, 20).toRect(), Qt::AlignLeft | Qt::TextDontClip,
                      shownTime());
    painter->restore();
}
