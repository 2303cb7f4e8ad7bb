#pragma once

#include <QBasicTimer>
#include <QDeadlineTimer>
#include <QList>
#include <QObject>
#include <QPointer>

class BoardPlayer;

/**
 * Lets the boards of this process play their stored records one after the other, for a moment in each pass of the event
 * loop: however many boards open together, the window goes on answering. One for the process, on the GUI thread; it
 * ends with the application.
 */
class HistoryTurns : public QObject
{
    Q_OBJECT

public:
    static HistoryTurns *instance();

    /** The board has something to play. */
    void add(BoardPlayer *player);
    /** Does not keep the board waiting for the event loop, unless others have come before it in this pass. */
    void startAtOnce(BoardPlayer *player);

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    using QObject::QObject;
    void play();

    QList<QPointer<BoardPlayer>> m_players;
    /** Fires once in each pass while there is something to play, and once more. */
    QBasicTimer m_timer;
    /** So long they play in this pass. */
    QDeadlineTimer m_end;
};
