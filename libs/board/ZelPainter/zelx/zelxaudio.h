#pragma once

#include "zelx/zelxcard.h"

class ZelPainterAudioPlayer;

/**
 * A sound on the board: a bubble with a button, moving levels and the time. Outside a class it plays the sound itself.
 * The host may have to be asked for the address first, and may answer at once: each step that can lead to the host or
 * to the player comes last.
 */
class ZELPAINTER_EXPORT ZelXAudio : public ZelXCard
{
    Q_OBJECT

public:
    explicit ZelXAudio(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXAudio() override;

    ZelXShape *clone() override;

    void setAudioInfo(QPointF centre, const QString &fileId, const QString &url, const QString &fileName,
                      quint32 durationMs);
    /** A length that is known stays. */
    void setFileInfo(const QString &url, const QString &fileName, quint32 durationMs);
    /** Plays when a click has waited for the address. */
    void setUrlAndPlay(const QString &url);
    void togglePlay();
    /** The next click goes on where it stopped. */
    void stopPlay();
    bool isPlaying() const { return m_isPlaying; }
    /** The time that has passed, or the length while it rests. */
    QString shownTime() const;

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onPlayedDurationChanged(uint timeSec);
    void onErrorTrigger(QString error);
    void onPlayStateChange(int state);

protected:
    void onFileChanged() override;
    void timerEvent(QTimerEvent *event) override;

private:
    void startPlayer();
    void startStatusTimer();
    void stopStatusTimer();

    QPointer<ZelPainterAudioPlayer> m_player;
    bool m_isPlaying = false;
    /** The user wants to hear it. */
    bool m_playRequested = false;
    /** The player's progress counts. */
    bool m_playbackActive = false;
    quint32 m_shownSeconds = 0;
    int m_timerId = 0;
    int m_levels = 0;
};
