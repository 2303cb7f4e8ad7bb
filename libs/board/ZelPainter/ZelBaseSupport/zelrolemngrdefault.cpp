#include "ZelBaseSupport/zelrolemngrdefault.h"

ZelRoleMngrDefault::ZelRoleMngrDefault() = default;

QString ZelRoleMngrDefault::getUserName(qulonglong uid)
{
    return ZelRoleMngr::getUserName(uid);
}

bool ZelRoleMngrDefault::isOnline(qulonglong uid)
{
    return ZelRoleMngr::isOnline(uid);
}

bool ZelRoleMngrDefault::isTeacher(qulonglong uid)
{
    return ZelRoleMngr::isTeacher(uid);
}
