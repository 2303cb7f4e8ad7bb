#pragma once

#include "ZelUtils/zelcolor.h"

#include <QHash>
#include <QPixmap>
#include <QString>

/** How a school wants the background of its classrooms. */
struct BackgroundInfo
{
    bool first = false;
    bool second = false;
    QPixmap picture;
    QString text;
    QColor colour = ZelColor::BlackboardGrey;
};

struct SchoolInfoBrief
{};

/** The school to which a classroom belongs, with its rules. A value. */
class Organization
{
public:
    BackgroundInfo getBackgroundInfo(const QString &key) const { return m_backgrounds.value(key); }
    void setBackgroundInfo(const QString &key, const BackgroundInfo &info) { m_backgrounds.insert(key, info); }

    bool limitsStudentScroll() const { return m_limitsStudentScroll; }
    void setLimitsStudentScroll(bool on) { m_limitsStudentScroll = on; }
    bool limitsCloseCourseWare() const { return false; }

private:
    QHash<QString, BackgroundInfo> m_backgrounds;
    bool m_limitsStudentScroll = false;
};
