#pragma once

#include "zelpainterglobal.h"

#include <QPainterPath>
#include <QPointF>
#include <QPolygonF>

/** The area that a round pen of this width covers along the path. */
ZELPAINTER_EXPORT QPainterPath strokeOutline(const QPainterPath &path, double width);

/**
 * The same for a line that goes on in another area: it ends straight. Where two soft edges lay on each other, the line
 * would have a knot.
 */
ZELPAINTER_EXPORT QPainterPath openStrokeOutline(const QPainterPath &path, double width);
/** The half circle that such a line ends with if it doesn't go on. */
ZELPAINTER_EXPORT QPainterPath roundEnd(const QPainterPath &path, double width);

/**
 * The path with its tight bends in short straight steps. Give it to the painter instead of the path: where a curve
 * bends tighter than the pen is wide, the painter leaves a hole.
 */
ZELPAINTER_EXPORT QPainterPath withoutTightCurves(const QPainterPath &path, double penWidth);

/** The polygon without the corners that lie this close to the line between their neighbours. */
ZELPAINTER_EXPORT QPolygonF withoutFlatCorners(const QPolygonF &polygon, double tolerance);

/** Whether the path passes within this distance. */
ZELPAINTER_EXPORT bool isPathNear(const QPainterPath &path, QPointF point, double distance);
/** The same for an area, as of a rubber band. Much faster than outlines. */
ZELPAINTER_EXPORT bool isPathNear(const QPainterPath &path, const QPainterPath &area, double distance);
