/*
 * Ignores every control and stays at position 0, so a board can call its player even where nothing
 * is to sound.
 */
#include "ZelPainterBaseInterface/zelboardaudioplayer.h"

namespace ZelPainterBase {

ZelBoardAudioPlayer::~ZelBoardAudioPlayer() = default;

void ZelBoardAudioPlayer::pause() {}

void ZelBoardAudioPlayer::start() {}

void ZelBoardAudioPlayer::stop() {}

void ZelBoardAudioPlayer::setFileLocation(QString) {}

int ZelBoardAudioPlayer::position()
{
    return 0;
}

} // namespace ZelPainterBase
