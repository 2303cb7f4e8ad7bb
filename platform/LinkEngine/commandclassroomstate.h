#pragma once

#include "ZelUtils/organization.h"

#include <QString>

/** What kind of lesson runs. The type decides about autosaves: 1, 2 and 3 differ. */
class CommandClassroomState
{
public:
    int getType() const { return m_type; }
    void setType(int type) { m_type = type; }
    QString getName(bool) const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    /** While region A is visible whole pages are turned, otherwise one screenful. */
    bool regionAVisible() const { return m_regionAVisible; }
    void setRegionAVisible(bool visible) { m_regionAVisible = visible; }
    bool isEnableSavePdf() const { return true; }
    SchoolInfoBrief getSchoolInfoBrief() const { return {}; }

private:
    int m_type = 2;
    QString m_name;
    bool m_regionAVisible = true;
};
