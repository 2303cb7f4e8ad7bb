/*
 * Reads the class from the model on the GUI thread and keeps a copy under a lock, from which other
 * threads are answered.
 */
#include "sync/presentclass.h"

#include "LinkEngine/model.h"

#include <QCoreApplication>
#include <QMutex>
#include <QMutexLocker>
#include <QThread>

static QMutex lastSeenLock;
static PresentClass lastSeen;

PresentClass PresentClass::get()
{
    if (qApp && QThread::currentThread() != qApp->thread()) {
        const QMutexLocker locker(&lastSeenLock);
        return lastSeen;
    }
    static QPointer<Model> known;
    const QPointer<Model> model = Model::getInstance();
    // Connected once for each model, so that the copy is refreshed when it goes, even if nobody on
    // the GUI thread asks.
    if (model && model != known)
        QObject::connect(model, &QObject::destroyed, &PresentClass::get);
    known = model;
    PresentClass now;
    if (model)
        now = {model->getClassroomId(), model->getCourseId(), model->getSchoolId(), model->getGroupId(),
               model->isLocalClassroom()};
    const QMutexLocker locker(&lastSeenLock);
    return lastSeen = now;
}
