#pragma once

#include "zelpainterglobal.h"

#include <QPainterPath>
#include <QPair>
#include <QPointF>
#include <QPolygonF>
#include <QVector>

/** Geometry that strokes, lines and shape recognition share. */
class ZELPAINTER_EXPORT UBGeometryUtils
{
public:
    /** A point and the width of the stroke there. */
    using WidthPoint = QPair<QPointF, qreal>;

    virtual ~UBGeometryUtils();

    /** The outline of one segment with a half-circle of the width at each end. */
    static QPolygonF taperedSegmentPolygon(const QPointF &a, const QPointF &b, const qreal &widthA,
                                           const qreal &widthB);
    /**
     * The outline of a stroke of changing width. It begins round, or straight across the direction in which another
     * part of the stroke has ended there.
     */
    static QPainterPath curveToOutlinePath(const QVector<WidthPoint> &points, const QPointF &before = QPointF());
    /** The angle at b between a and c in degrees, 180 when a or c lies on b. */
    static qreal angleAtVertex(const QPointF &a, const QPointF &b, const QPointF &c);
    /** count + 1 points along the curve, at equal steps of its parameter; none for less than two pieces. */
    static QVector<QPointF> quadraticCurvePoints(const QPointF &start, const QPointF &control, const QPointF &end,
                                                 unsigned int count);
    static bool isFinitePoint(const QPointF &point);

    /** Nothing on a board is farther away. Painting breaks at larger values, and dashes never end. */
    static constexpr double coordinateLimit = 20000000.0;
    static bool isBoardPoint(const QPointF &point);

private:
    UBGeometryUtils() = default;
};
