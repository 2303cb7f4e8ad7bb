#pragma once

#include <QObject>

class QMediaPlayer;
class QWidget;

/** Plays one sound, from a file or an address. On a machine without sound it is silent and tells the same times. */
class ZelPainterAudioPlayer : public QObject
{
    Q_OBJECT

public:
    enum State { Stopped = 0, Playing = 1, Paused = 2 };

    explicit ZelPainterAudioPlayer(QWidget *parent);
    ~ZelPainterAudioPlayer() override;

    /** An address with its scheme. */
    void setFileLocation(const QString &address);
    void start();
    void pause();
    void stop();
    /** In milliseconds. */
    int position() const;

signals:
    /** In seconds. Comes several times a second, and only while it plays. */
    void playedDurationChanged(quint32 seconds);
    void errorTrigger(const QString &error);
    /** Also tells of the end of the sound, and of a failure: then it has stopped. */
    void playStateChange(int state);

private:
    QMediaPlayer *m_player;
};
