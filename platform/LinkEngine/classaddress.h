#pragma once

#include <QtGlobal>

/**
 * What it takes to send something to the class. A copy for threads that send: the GUI thread may end the classroom
 * while they use it.
 */
struct ClassAddress
{
    /** Of the classroom that is there now. */
    static ClassAddress present();

    quint64 classroomId = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    /** The local user's. */
    quint8 groupId = 0;
    /** Nobody else is there, or there is no classroom. */
    bool isLocal = true;
};
