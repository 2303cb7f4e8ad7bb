/*
 * Live records are queued by add() and leave through the play signal in small shares, one for each
 * tick. The lock guards the queue and the number of ticks left; it is released before the signal
 * goes out, since a slot that called back here would otherwise block itself. The first add()
 * starts the timer, and a tick that finds nothing stops it.
 */
#include "sync/recordspreader.h"

#include <QMutexLocker>
#include <QTimerEvent>

static const int tickMsec = 20;
static const int ticks = 10;

RecordSpreader::RecordSpreader(QObject *parent)
    : QObject(parent)
    , m_shares(ticks)
{}

void RecordSpreader::add(const QString &path, quint64 sourceUid, const QByteArray &record)
{
    if (record.isEmpty())
        return;
    {
        const QMutexLocker locker(&m_lock);
        m_waiting.append({path, sourceUid, record});
        m_shares = ticks;
    }
    if (m_timerId == 0)
        m_timerId = startTimer(tickMsec, Qt::PreciseTimer);
}

void RecordSpreader::timerEvent(QTimerEvent *event)
{
    if (event->timerId() == m_timerId)
        playShare();
}

void RecordSpreader::playShare()
{
    const QList<Entry> share = takeShare();
    if (share.isEmpty())
        stop();
    playList(share);
}

/** An even share of what waits, so that all of it is drawn after about ten ticks. */
QList<RecordSpreader::Entry> RecordSpreader::takeShare()
{
    const QMutexLocker locker(&m_lock);
    // Rounded up, so that a lone record leaves with the next tick: 25 records go as five shares of
    // three and then five of two.
    const QList<Entry> share = m_waiting.mid(0, (m_waiting.size() + m_shares - 1) / m_shares);
    m_waiting.erase(m_waiting.begin(), m_waiting.begin() + share.size());
    if (m_shares > 1)
        --m_shares;
    return share;
}

void RecordSpreader::playAll()
{
    QList<Entry> all;
    {
        const QMutexLocker locker(&m_lock);
        all.swap(m_waiting);
    }
    playList(all);
}

void RecordSpreader::playList(const QList<Entry> &entries)
{
    for (const Entry &entry : entries)
        emit play(entry.path, entry.sourceUid, entry.record, true);
}

QByteArrayList RecordSpreader::clear(const QString &path)
{
    const QMutexLocker locker(&m_lock);
    QByteArrayList dropped;
    QList<Entry> others;
    for (const Entry &entry : qAsConst(m_waiting)) {
        // Only a null path stands for all; an empty one that isn't null is compared like the
        // others.
        if (path.isNull() || entry.path == path)
            dropped.append(entry.record);
        else
            others.append(entry);
    }
    m_waiting = others;
    return dropped;
}

void RecordSpreader::stop()
{
    if (m_timerId != 0)
        killTimer(m_timerId);
    m_timerId = 0;
}
