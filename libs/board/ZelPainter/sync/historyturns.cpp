#include "sync/historyturns.h"

#include "sync/boardplayer.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimerEvent>

/** A window that answers within this time seems not to wait. Painting comes on top. */
static const int turnMsec = 25;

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
    if (!m_timer.isActive())
        m_timer.start(0, this);
}

void HistoryTurns::startAtOnce(BoardPlayer *player)
{
    add(player);
    if (m_players.first() == player)
        play();
}

void HistoryTurns::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_timer.timerId())
        play();
}

void HistoryTurns::play()
{
    const QDeadlineTimer end(turnMsec);
    while (!m_players.isEmpty()) {
        const QPointer<BoardPlayer> player = m_players.first();
        if (player && player->playWaiting(end))
            return;
        m_players.removeOne(player);
        if (end.hasExpired())
            break;
    }
    if (m_players.isEmpty())
        m_timer.stop();
}
