#pragma once

#include <QString>

class Organization;

/** What a school allows in its classrooms. */
class ClassroomConfig
{
public:
    /** Key of the classroom's background in Organization::getBackgroundInfo. */
    static const QString skinClassroom;

    /** Whether students may not turn the pages of the classroom's board. */
    static bool limitStudentScrollBlackboard(const Organization &organization);
    static bool limitStudentsCloseCourseWare(const Organization &organization);
};
