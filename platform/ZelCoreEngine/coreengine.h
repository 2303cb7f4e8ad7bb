#pragma once

#include <QDateTime>
#include <QMutex>
#include <QObject>

namespace ZelEngine {

/**
 * Who is signed in, what time the server has, and where its services are. Sender and painter threads ask too, so every
 * call is thread-safe. No address is built in.
 */
class CoreEngine : public QObject
{
    Q_OBJECT

public:
    static CoreEngine *instance();

    /**
     * 0 without a login. A board draws for whoever was signed in when it was made, an X board for whoever was when it
     * was last named. Rights and clears ask who is signed in at the moment. So a program that shows boards of several
     * users makes the own one last.
     */
    quint64 userId() const;
    void setUserId(quint64 userId);

    /** Both clocks follow the local one until one of them is set. */
    qint64 serverTimeSeconds() const;
    void setServerTimeSeconds(qint64 seconds);
    QDateTime serverDateTime() const;
    void setServerDateTime(const QDateTime &time);

    QString webServerBase() const;
    void setWebServerBase(const QString &address);
    QString webApiBase() const;
    void setWebApiBase(const QString &address);
    QString storageHost() const;
    void setStorageHost(const QString &address);
    QString accountName() const;
    void setAccountName(const QString &name);

signals:
    /** The connection to the classroom broke down, or is back. */
    void signalBasicBreakdown();
    void signalBasicReconnected();

private:
    CoreEngine() = default;

    mutable QMutex m_lock;
    quint64 m_userId = 0;
    qint64 m_clockOffsetMsec = 0;
    QString m_webServerBase;
    QString m_webApiBase;
    QString m_storageHost;
    QString m_accountName;
};

} // namespace ZelEngine
