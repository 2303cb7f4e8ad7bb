#pragma once

#include "ZelBaseSupport/zelrolemngr.h"

/** Answers from the classroom model while there is one, and passes its signals on. */
class ZelRoleMngrDefault : public ZelRoleMngr
{
    Q_OBJECT

public:
    ZelRoleMngrDefault();

    QString getUserName(qulonglong uid) override;
    bool isOnline(qulonglong uid) override;
    bool isTeacher(qulonglong uid) override;
};
