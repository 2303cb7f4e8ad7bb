#include "sync/recordspreader.h"

#include <QElapsedTimer>
#include <QMutexLocker>
#include <QTimerEvent>

#include <utility>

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
    if (m_isHeld)
        return;
    const QList<Entry> share = takeShare();
    if (share.isEmpty()) {
        stop();
        return;
    }
    QElapsedTimer timer;
    timer.start();
    emit shareStarted();
    playList(share);
    emit shareEnded();
    if (!m_isHeld)
        setDrawn(timer.elapsed());
}

void RecordSpreader::setDrawn(qint64 msec)
{
    const qint64 longestMsec = 40;
    const int change = msec > longestMsec ? m_bytesInShare / 2 : m_bytesInShare * 2;
    m_bytesInShare = qBound(4 * 1024, change, 64 * 1024);
    m_isHeld = false;
}

/** An even share of what waits, so that all of it is drawn after about ten ticks. */
QList<RecordSpreader::Entry> RecordSpreader::takeShare()
{
    const int mostRecords = 400;
    const QMutexLocker locker(&m_lock);
    const int size = qMin((m_waiting.size() + m_shares - 1) / m_shares, mostRecords);
    QList<Entry> share;
    for (int bytes = 0; share.size() < size && bytes < m_bytesInShare; bytes += share.last().record.size())
        share.append(m_waiting.at(share.size()));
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
