#pragma once

#include <QtGlobal>

/** The settings of one user in the current classroom. 0 is the local user. */
class CommandSingleUserSettings
{
public:
    explicit CommandSingleUserSettings(quint64 uid);

    bool isAuthorized() const;
    /** Tells every board through the classroom's CommandUserSettings. */
    void setAuthorized(bool authorized);

private:
    quint64 m_uid;
};
