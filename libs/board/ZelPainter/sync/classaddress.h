#pragma once

#include <QtGlobal>

/** What it takes to send something to the class. */
struct ClassAddress
{
    /**
     * Of the classroom that is there now. The GUI thread may end it at any time, so the others get what that thread
     * has seen last: whoever hands them something to send calls this before.
     */
    static ClassAddress present();

    quint64 classroomId = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    /** The local user's. */
    quint8 groupId = 0;
    /** Nobody else is there, or there is no classroom. */
    bool isLocal = true;
};
