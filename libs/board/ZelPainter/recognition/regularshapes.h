#pragma once

#include "zelpainterglobal.h"

#include <QPointF>
#include <QSizeF>
#include <QVector>

/**
 * What people mean when they sketch a shape: what is nearly square, round, right-angled, isosceles or equilateral
 * becomes so, and boxes stand upright.
 */
namespace RegularShapes {

/** The angle is that of the width, in degrees. */
ZELPAINTER_EXPORT QSizeF rectangle(QSizeF size, double angle);
ZELPAINTER_EXPORT QSizeF ellipse(QSizeF size, double angle);
/** The corners keep their order. */
ZELPAINTER_EXPORT QVector<QPointF> triangle(const QVector<QPointF> &corners);

} // namespace RegularShapes
