#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QString>

namespace ZelPainterBase {

/** Plays the sounds of a board. This one is silent; the interface manager makes the one that plays. */
class ZELPAINTER_EXPORT ZelBoardAudioPlayer : public QObject
{
    Q_OBJECT

public:
    ~ZelBoardAudioPlayer() override;

    virtual void pause();
    virtual void start();
    virtual void stop();
    /** The path on the file server. */
    virtual void setFileLocation(QString path);
    /** In milliseconds. */
    virtual int position();

signals:
    /** In seconds. */
    void audioPlayedDurationChanged(unsigned int seconds);
    void audioErrorTrigger(QString text);
    void audioPlayStateChange(int state);
};

} // namespace ZelPainterBase
