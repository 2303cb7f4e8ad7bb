/*
 * Fixed answers that ignore who is asked about; a class with real roles overrides them.
 */
#include "ZelBaseSupport/zelrolemngr.h"

ZelRoleMngr::ZelRoleMngr() = default;
ZelRoleMngr::~ZelRoleMngr() = default;

QString ZelRoleMngr::getUserName(qulonglong uid)
{
    // No names are known here, so the number stands in: 42 gives "42".
    return QString::number(uid);
}

bool ZelRoleMngr::isOnline(qulonglong)
{
    return true;
}

bool ZelRoleMngr::isTeacher(qulonglong)
{
    return true;
}

bool ZelRoleMngr::isDoubleTeacher()
{
    return false;
}

bool ZelRoleMngr::keepPixmapScreenSize()
{
    return false;
}
