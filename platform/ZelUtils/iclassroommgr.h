#pragma once

#include <QObject>

/** Knows the widget that stands for the whole classroom. Boards find it in the pool of objects. */
class IClassRoomMgr : public QObject
{
    Q_OBJECT

public:
    /** A ClassroomInterface, or null. */
    virtual QObject *classroomInterface() = 0;
};
