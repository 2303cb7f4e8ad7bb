#pragma once

#include "ZelUtils/iclassroommgr.h"

#include <QPointer>

/** Tells boards which widget stands for the whole classroom. They find it in the pool of the program's objects. */
class ClassroomManager : public IClassRoomMgr
{
    Q_OBJECT

public:
    explicit ClassroomManager(QObject *classroom);
    ~ClassroomManager() override;

    QObject *classroomInterface() override { return m_classroom; }

private:
    QPointer<QObject> m_classroom;
};
