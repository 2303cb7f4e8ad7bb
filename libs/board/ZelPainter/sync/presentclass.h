#pragma once

#include <QtGlobal>

/** The class in which this program takes part, and what it takes to send something there. */
struct PresentClass
{
    /**
     * The GUI thread may end the class at any time, so the others get what that thread has seen last: whoever hands
     * them something to send calls this before.
     */
    static PresentClass get();
    /** False without a classroom, and in one that nobody else sees: nothing is sent there. */
    static bool exists() { return !get().isLocal; }
    /** The local user's group; 0 without a classroom. */
    static quint8 group() { return get().groupId; }

    quint64 classroomId = 0;
    quint64 courseId = 0;
    quint64 schoolId = 0;
    quint8 groupId = 0;
    bool isLocal = true;
};
