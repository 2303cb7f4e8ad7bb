#pragma once

#include "zelpainterglobal.h"

#include <QImage>
#include <QPoint>
#include <QPointF>
#include <QVector>

#include <functional>

namespace FormSensing {
class FormSense;
}

/** What the shape recogniser gets to see of a stroke: a thin white line on black, one pixel to a scene unit. */
struct ZELPAINTER_EXPORT StrokePicture
{
    /** Null when the points make no shape or their picture would be too large. */
    QImage image;
    /** The scene position of the first pixel. */
    QPoint offset;
    /** The ends of the stroke nearly meet, and the line joins them. */
    bool isClosed = false;

    StrokePicture(const QVector<QPointF> &points, int strokeWidth);
};

/** From now on the recogniser gets pictures of the stroke that has these points when it asks. */
ZELPAINTER_EXPORT void showStroke(FormSensing::FormSense &recogniser, const std::function<QVector<QPointF>()> &points);
