#pragma once

#include "ZelPainterBaseInterface/zelboardaudioplayer.h"

#include <QPointer>

class ZelPainterAudioPlayer;

/** Plays the sounds of an X board from the file server. */
class ZELPAINTER_EXPORT ZelPainterBoardAudioPlayer : public ZelPainterBase::ZelBoardAudioPlayer
{
public:
    ZelPainterBoardAudioPlayer();
    ~ZelPainterBoardAudioPlayer() override;

    void pause() override;
    void start() override;
    void stop() override;
    void setFileLocation(QString path) override;
    int position() override;

private:
    QPointer<ZelPainterAudioPlayer> m_player;
};
