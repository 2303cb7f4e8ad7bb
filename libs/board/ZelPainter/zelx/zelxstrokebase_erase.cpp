#include "zelx/zelxstrokebase.h"

QList<ZelXShape *> ZelXStrokeBase::eraseByPath(const QPainterPath &, bool *changed)
{
    *changed = false;
    return {};
}

QList<ZelXShape *> ZelXStrokeBase::eraseByPathPolyline(const QPainterPath &, bool *changed)
{
    *changed = false;
    return {};
}
