/*
 * Keeps a map of records and a set of registered paths under one mutex, which each method that
 * touches them holds until it returns. appendData() does not check the registration, so its caller
 * asks isRegistered() first.
 */
#include "ZelBaseSupport/zeldatareceivermngr.h"

#include <QMutexLocker>

ZelDataReceiverMngr *ZelDataReceiverMngr::instance()
{
    static ZelDataReceiverMngr store;
    return &store;
}

void ZelDataReceiverMngr::appendData(const QString &path, const QList<QByteArray> &records)
{
    const QMutexLocker locker(&m_lock);
    m_data[path] += records;
}

QList<QByteArray> ZelDataReceiverMngr::getData(const QString &path) const
{
    const QMutexLocker locker(&m_lock);
    // The copy is cheap, as the list is shared implicitly, and later appends don't change it. An
    // unknown path gives an empty list.
    return m_data.value(path);
}

void ZelDataReceiverMngr::clearData(const QString &path)
{
    const QMutexLocker locker(&m_lock);
    m_data.remove(path);
}

bool ZelDataReceiverMngr::hasData(const QString &path) const
{
    const QMutexLocker locker(&m_lock);
    return !m_data.value(path).isEmpty();
}

void ZelDataReceiverMngr::setRegistered(const QString &path)
{
    const QMutexLocker locker(&m_lock);
    m_registered.insert(path);
}

bool ZelDataReceiverMngr::isRegistered(const QString &path) const
{
    const QMutexLocker locker(&m_lock);
    return m_registered.contains(path);
}
