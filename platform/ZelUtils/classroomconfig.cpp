/*
 * Answers what students may do by asking the given Organization, and defines the key for the
 * classroom's background. It keeps no state.
 */
#include "ZelUtils/classroomconfig.h"

#include "ZelUtils/organization.h"

const QString ClassroomConfig::skinClassroom = QStringLiteral("classroom");

bool ClassroomConfig::limitStudentScrollBlackboard(const Organization &organization)
{
    return organization.limitsStudentScroll();
}

bool ClassroomConfig::limitStudentsCloseCourseWare(const Organization &organization)
{
    return organization.limitsCloseCourseWare();
}
