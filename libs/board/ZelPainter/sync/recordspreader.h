#pragma once

#include "zelpainterglobal.h"

#include <QByteArrayList>
#include <QList>
#include <QMutex>
#include <QObject>

/**
 * Spreads records that were sent just now over ten ticks, about 200 ms, so that a burst is drawn smoothly. Its timer
 * lives on its thread; only clear() may be called from others.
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

signals:
    /** The last argument is always true. */
    void play(QString path, qulonglong sourceUid, QByteArray ba, bool isRealTimeData);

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
};
