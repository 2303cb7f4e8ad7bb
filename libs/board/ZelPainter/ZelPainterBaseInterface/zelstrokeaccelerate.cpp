/*
 * Answers every question about accelerated strokes with a fixed value, without consulting the view
 * it is given.
 */
#include "ZelPainterBaseInterface/zelstrokeaccelerate.h"

namespace ZelPainterBase {

ZelStrokeAccelerate::ZelStrokeAccelerate(QPointer<ZelGraphicsViewBase> view)
    : m_view(view)
{}

ZelStrokeAccelerate::~ZelStrokeAccelerate() = default;

int ZelStrokeAccelerate::getFps()
{
    return 60;
}

double ZelStrokeAccelerate::getCpuUsageThreshold()
{
    return 0.0;
}

bool ZelStrokeAccelerate::isWin64()
{
    return false;
}

int ZelStrokeAccelerate::getPenWidth()
{
    return 0;
}

// A default QColor is invalid, which tells it apart from black.
QColor ZelStrokeAccelerate::getPenColor()
{
    return {};
}

int ZelStrokeAccelerate::getPenStyle()
{
    return 0;
}

QVector<QRect> ZelStrokeAccelerate::getExcludeExtremPageRects()
{
    return {};
}

// This rectangle and the two below are null ones, with no width or height, so isNull() holds for
// them.
QRect ZelStrokeAccelerate::getExcludeRect()
{
    return {};
}

QRect ZelStrokeAccelerate::getScreenRect()
{
    return {};
}

QRect ZelStrokeAccelerate::getDesktopRect()
{
    return {};
}

bool ZelStrokeAccelerate::isAccelerateOnlyIn847()
{
    return true;
}

bool ZelStrokeAccelerate::isSupportDistancePressLine()
{
    return false;
}

} // namespace ZelPainterBase
