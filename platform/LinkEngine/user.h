#pragma once

#include <QFlags>
#include <QString>

/** One participant of the classroom. */
struct User
{
    /** A teacher's assistant counts as teacher-like, too. */
    enum Role : int { Student = 1, PublicStudent = 2, GroupLeader = 4, Teacher = 8, Assistant = 16, Auditor = 32 };
    Q_DECLARE_FLAGS(Roles, Role)

    QString name;
    Roles roles = Student;
    bool online = true;
    quint8 groupId = 0;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(User::Roles)
