/*
 * Accepts strokes, pixmap pixels and item counts but records nothing, and does not keep the view.
 */
#include "performancestatistics.h"

PerformanceStatistics::PerformanceStatistics(ZelGraphicsView *view, QObject *parent)
    : QObject(parent)
{
    Q_UNUSED(view)
}

void PerformanceStatistics::countStroke(ZelXShape *, bool) {}

void PerformanceStatistics::countPixmapPixels(ZelXShape *, bool) {}

void PerformanceStatistics::trackItemCount(int) {}
