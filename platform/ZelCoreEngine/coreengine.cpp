/*
 * Keeps the signed-in user, the server's clock and the service addresses in one object for the
 * whole process. The getters and setters take the same mutex and hand out copies, so a caller
 * never holds a reference into shared state. The clock is stored as a difference from the local
 * one, which lets it run on between two settings.
 */
#include "ZelCoreEngine/coreengine.h"

#include "ZELServerProxy/zelloopback.h"

#include <QMutexLocker>

namespace ZelEngine {

CoreEngine *CoreEngine::instance()
{
    // Built on the first call; C++ lets just one thread do it while others wait.
    static CoreEngine engine;
    return &engine;
}

quint64 CoreEngine::userId() const
{
    const QMutexLocker locker(&m_lock);
    return m_userId;
}

void CoreEngine::setUserId(quint64 userId)
{
    const QMutexLocker locker(&m_lock);
    m_userId = userId;
    // Still under the lock, so that two threads setting the id leave the same one in both places.
    // The mutex is not recursive: nothing called from here may ask for userId().
    ZelLoopback::setLocalUid(userId);
}

qint64 CoreEngine::serverTimeSeconds() const
{
    // Takes no lock itself, since serverDateTime() does and a second one would block for good.
    return serverDateTime().toSecsSinceEpoch();
}

void CoreEngine::setServerTimeSeconds(qint64 seconds)
{
    setServerDateTime(QDateTime::fromSecsSinceEpoch(seconds));
}

QDateTime CoreEngine::serverDateTime() const
{
    const QMutexLocker locker(&m_lock);
    return QDateTime::currentDateTime().addMSecs(m_clockOffsetMsec);
}

void CoreEngine::setServerDateTime(const QDateTime &time)
{
    const QMutexLocker locker(&m_lock);
    // If the server says 12:00:05 at 12:00:00 local time, 5000 is stored, and at 12:01:00 the
    // server's time reads 12:01:05.
    m_clockOffsetMsec = QDateTime::currentDateTime().msecsTo(time);
}

QString CoreEngine::webServerBase() const
{
    const QMutexLocker locker(&m_lock);
    return m_webServerBase;
}

void CoreEngine::setWebServerBase(const QString &address)
{
    const QMutexLocker locker(&m_lock);
    m_webServerBase = address;
}

QString CoreEngine::webApiBase() const
{
    const QMutexLocker locker(&m_lock);
    return m_webApiBase;
}

void CoreEngine::setWebApiBase(const QString &address)
{
    const QMutexLocker locker(&m_lock);
    m_webApiBase = address;
}

QString CoreEngine::storageHost() const
{
    const QMutexLocker locker(&m_lock);
    return m_storageHost;
}

void CoreEngine::setStorageHost(const QString &address)
{
    const QMutexLocker locker(&m_lock);
    m_storageHost = address;
}

QString CoreEngine::accountName() const
{
    const QMutexLocker locker(&m_lock);
    return m_accountName;
}

void CoreEngine::setAccountName(const QString &name)
{
    const QMutexLocker locker(&m_lock);
    m_accountName = name;
}

} // namespace ZelEngine
