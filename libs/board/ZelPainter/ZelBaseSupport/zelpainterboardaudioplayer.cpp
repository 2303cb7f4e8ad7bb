/*
 * Wraps a ZelPainterAudioPlayer behind the board's audio interface. Commands go down to the
 * player, and its signals for progress, errors and state are passed on as signals of this class.
 */
#include "ZelBaseSupport/zelpainterboardaudioplayer.h"

#include "LinkEngine/zelpainteraudioplayer.h"
#include "cloudstorage.h"

ZelPainterBoardAudioPlayer::ZelPainterBoardAudioPlayer()
    : m_player(new ZelPainterAudioPlayer(nullptr))
{
    connect(m_player, &ZelPainterAudioPlayer::playedDurationChanged, this,
            &ZelPainterBoardAudioPlayer::audioPlayedDurationChanged);
    connect(m_player, &ZelPainterAudioPlayer::errorTrigger, this, &ZelPainterBoardAudioPlayer::audioErrorTrigger);
    connect(m_player, &ZelPainterAudioPlayer::playStateChange, this, &ZelPainterBoardAudioPlayer::audioPlayStateChange);
}

ZelPainterBoardAudioPlayer::~ZelPainterBoardAudioPlayer()
{
    // The player was made without a parent, so it has to be deleted here.
    delete m_player;
}

void ZelPainterBoardAudioPlayer::pause()
{
    if (m_player)
        m_player->pause();
}

void ZelPainterBoardAudioPlayer::start()
{
    if (m_player)
        m_player->start();
}

void ZelPainterBoardAudioPlayer::stop()
{
    if (m_player)
        m_player->stop();
}

void ZelPainterBoardAudioPlayer::setFileLocation(QString path)
{
    // The board gives a path; the player needs the address that CloudStorage makes of it.
    if (m_player)
        m_player->setFileLocation(CloudStorage::addressOf(path));
}

int ZelPainterBoardAudioPlayer::position()
{
    // Answers 0 when the player is gone.
    return m_player ? m_player->position() : 0;
}
