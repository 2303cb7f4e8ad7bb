/*
 * Boards with waiting records queue here. A zero timer fires once in each pass of the event loop
 * and lets them play in turn until a shared deadline of 16 ms; one that has more goes to the back
 * of the queue.
 */
#include "sync/historyturns.h"

#include "sync/boardplayer.h"

#include <QCoreApplication>
#include <QTimerEvent>

/** A window that answers within this time seems not to wait. Painting comes on top. */
static const int turnMsec = 16;

HistoryTurns *HistoryTurns::instance()
{
    static QPointer<HistoryTurns> turns;
    if (!turns)
        turns = new HistoryTurns(QCoreApplication::instance());
    return turns;
}

void HistoryTurns::add(BoardPlayer *player)
{
    if (!m_players.contains(player))
        m_players.append(player);
    // A running timer means that this pass already has its deadline. Setting it anew for each
    // board would add their times up.
    if (m_timer.isActive())
        return;
    m_end.setRemainingTime(turnMsec);
    m_timer.start(0, this);
}

void HistoryTurns::startAtOnce(BoardPlayer *player)
{
    add(player);
    if (m_players.first() == player && !m_end.hasExpired())
        play();
}

void HistoryTurns::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != m_timer.timerId())
        return;
    if (m_players.isEmpty()) {
        m_timer.stop();
        return;
    }
    m_end.setRemainingTime(turnMsec);
    play();
}

void HistoryTurns::play()
{
    while (!m_players.isEmpty()) {
        const QPointer<BoardPlayer> player = m_players.first();
        const bool hasMore = player && player->playWaiting(m_end);
        // A board deleted while it played is null here and in the list alike, so its entry still
        // goes.
        m_players.removeOne(player);
        // Somebody may be drawing on the others.
        if (hasMore)
            m_players.append(player);
        if (m_end.hasExpired())
            break;
    }
}
