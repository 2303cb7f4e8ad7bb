/*
 * Keeps one process-wide list of objects under a read-write lock; objects drop out as they are
 * destroyed.
 */
#include "modulebus/extension.h"

Extension *Extension::instance()
{
    static Extension pool;
    return &pool;
}

void Extension::addObject(QObject *object)
{
    const QWriteLocker locker(&m_lock);
    m_objects.append(object);
    connect(
        object, &QObject::destroyed, this,
        [this](QObject *gone) {
            // The direct connection runs this in the destroying thread, which waits here until
            // readers release the lock.
            const QWriteLocker removing(&m_lock);
            m_objects.removeAll(gone);
        },
        Qt::DirectConnection);
}
