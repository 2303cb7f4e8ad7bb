/*
 * Gives every thread the address of the class: the GUI thread reads it from Model and stores a
 * copy under a lock, other threads get that copy.
 */
#include "sync/classaddress.h"

#include "LinkEngine/model.h"

#include <QCoreApplication>
#include <QMutex>
#include <QMutexLocker>
#include <QThread>

static QMutex lastSeenLock;
static ClassAddress lastSeen;

ClassAddress ClassAddress::present()
{
    if (qApp && QThread::currentThread() != qApp->thread()) {
        const QMutexLocker locker(&lastSeenLock);
        return lastSeen;
    }
    static QPointer<Model> known;
    const QPointer<Model> model = Model::getInstance();
    // Connects once per model, so that its end runs this function again and replaces the stored
    // copy.
    if (model && model != known)
        QObject::connect(model, &QObject::destroyed, &ClassAddress::present);
    known = model;
    ClassAddress address;
    if (model)
        address = {model->getClassroomId(), model->getCourseId(), model->getSchoolId(), model->getGroupId(),
                   model->isLocalClassroom()};
    const QMutexLocker locker(&lastSeenLock);
    return lastSeen = address;
}
