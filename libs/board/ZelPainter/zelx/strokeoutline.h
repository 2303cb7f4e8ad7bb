#pragma once

#include "zelpainterglobal.h"

#include <QPainterPath>
#include <QPointF>
#include <QPolygonF>

/** The area that a round pen of this width covers along the path. */
ZELPAINTER_EXPORT QPainterPath strokeOutline(const QPainterPath &path, double width);

/**
 * The path with its tight bends in short straight steps. Give it to the painter instead of the path: where a curve
 * bends tighter than the pen is wide, the painter leaves a hole.
 */
ZELPAINTER_EXPORT QPainterPath withoutTightCurves(const QPainterPath &path, double penWidth);

/** The polygon without the corners that lie this close to the line between their neighbours. */
ZELPAINTER_EXPORT QPolygonF withoutFlatCorners(const QPolygonF &polygon, double tolerance);

/** Whether the path passes within this distance. */
ZELPAINTER_EXPORT bool isPathNear(const QPainterPath &path, QPointF point, double distance);
