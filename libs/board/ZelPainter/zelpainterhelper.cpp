#include "zelpainterhelper.h"

#include <QPointF>

#include <cmath>

QCursor ZelPainterHelper::getPenCursor(ZelGraphicsScene *, bool)
{
    return {};
}

QCursor ZelPainterHelper::getCutCursor()
{
    return {};
}

QCursor ZelPainterHelper::getArrowCursor()
{
    return {};
}

QCursor ZelPainterHelper::getTextCursor()
{
    return QCursor(Qt::IBeamCursor);
}

QCursor ZelPainterHelper::getMoveCursor()
{
    return {};
}

QCursor ZelPainterHelper::getArrow2Cursor()
{
    return {};
}

QCursor ZelPainterHelper::getLaserCursor()
{
    return {};
}

QCursor ZelPainterHelper::getGradeCursor(int)
{
    return {};
}

QCursor ZelPainterHelper::getTaskCursor(int)
{
    return QCursor(Qt::PointingHandCursor);
}

void ZelPainterHelper::savePixmap(const QPixmap &) {}

bool ZelPainterHelper::isValidPoint(const QPointF &point)
{
    return std::isfinite(point.x()) && std::isfinite(point.y());
}
