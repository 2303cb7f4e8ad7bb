#pragma once

#include "zelpainterglobal.h"

#include <QByteArrayList>
#include <QList>
#include <QMutex>
#include <QObject>

#include <atomic>

/**
 * Spreads records that were sent just now over ten ticks, about 200 ms, so that a burst is drawn smoothly. More than a
 * board can draw in such a time need more ticks. Its timer lives on its thread; only clear() and setDrawn() may be
 * called from others.
 */
class ZELPAINTER_EXPORT RecordSpreader : public QObject
{
    Q_OBJECT

public:
    explicit RecordSpreader(QObject *parent = nullptr);

    void add(const QString &path, quint64 sourceUid, const QByteArray &record);
    /** Plays all that waits at once. */
    void playAll();
    /** Forgets what waits, or what does on the path, and gives it. */
    QByteArrayList clear(const QString &path = QString());
    /** Ends the timer until the next record comes. */
    void stop();
    /** A share is drawn on another thread. The next one waits for setDrawn(), which tells how long it took. */
    void hold() { m_isHeld = true; }
    void setDrawn(qint64 msec);

signals:
    /** The last argument is always true. */
    void play(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);
    /** Around the records of a share. */
    void shareStarted();
    void shareEnded();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    struct Entry
    {
        QString path;
        quint64 sourceUid;
        QByteArray record;
    };

    void playShare();
    QList<Entry> takeShare();
    void playList(const QList<Entry> &entries);

    QMutex m_lock;
    QList<Entry> m_waiting;
    int m_shares;
    int m_timerId = 0;
    std::atomic_bool m_isHeld{false};
    /** Grows and shrinks with the time that shares take. */
    std::atomic_int m_bytesInShare{16 * 1024};
};
