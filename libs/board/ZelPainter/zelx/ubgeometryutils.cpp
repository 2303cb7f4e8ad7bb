/*
 * Turns centre lines with widths into closed outlines that can be filled, and supplies the angle,
 * curve and range calculations around them. Both outline functions go along one side of the
 * stroke, round its end with an arc and come back along the other side. The side offsets must
 * therefore agree with the arc angles, which Qt counts counter-clockwise in degrees although y
 * grows downwards. Results depend on the arguments alone; no state is kept between calls.
 */
#include "zelx/ubgeometryutils.h"

#include <QLineF>
#include <QTransform>

#include <algorithm>
#include <cmath>

namespace {

const double pi = 4 * std::atan(1.0);

QRectF circleRect(const QPointF &centre, qreal width)
{
    return QRectF(centre.x() - width / 2, centre.y() - width / 2, width, width);
}

qreal distance(const QPointF &a, const QPointF &b)
{
    return QLineF(a, b).length();
}

} // namespace

UBGeometryUtils::~UBGeometryUtils() = default;

QPolygonF UBGeometryUtils::taperedSegmentPolygon(const QPointF &a, const QPointF &b, const qreal &widthA,
                                                 const qreal &widthB)
{
    const qreal angle = QLineF(a, b).angle();
    // For a segment to the right the angle is 0 and side becomes (0, 1), which points down on the
    // screen. a - side is then the upper edge, where the arc at 90 + angle begins.
    const qreal across = (90 - angle) * pi / 180;
    const QPointF side(std::cos(across), std::sin(across));

    QPainterPath path(a - side * (widthA / 2));
    path.lineTo(b - side * (widthB / 2));
    path.arcTo(circleRect(b, widthB), 90 + angle, -180);
    path.lineTo(a + side * (widthA / 2));
    path.arcTo(circleRect(a, widthA), angle - 90, -180);
    path.closeSubpath();
    return path.toFillPolygon(QTransform());
}

QPainterPath UBGeometryUtils::curveToOutlinePath(const QVector<WidthPoint> &points, const QPointF &before)
{
    QPainterPath path;
    if (points.isEmpty())
        return path;
    const int last = points.size() - 1;
    if (last == 0) {
        const WidthPoint &dot = points.first();
        path.addPolygon(taperedSegmentPolygon(dot.first, dot.first, dot.second, dot.second));
        return path;
    }

    QVector<QPointF> sides;
    sides.reserve(points.size());
    for (int i = 0; i <= last; ++i) {
        const bool goesOn = i == 0 && !before.isNull();
        // Inner points take the direction from their previous to their next neighbour, which
        // smooths the corners; the ends use their only neighbour. A non-null before is a direction
        // vector, not a position.
        const QLineF direction =
            goesOn ? QLineF(QPointF(), before) : QLineF(points[qMax(0, i - 1)].first, points[qMin(last, i + 1)].first);
        QLineF normal = direction.normalVector();
        // With direction (10, 0) and width 4 the offset is (0, -2). Coinciding neighbours give a
        // null line, whose length stays zero, so the outline narrows to the point there.
        normal.setLength(points[i].second / 2);
        sides.append(QPointF(normal.dx(), normal.dy()));
    }

    // Where a stroke crosses itself, the odd-even rule would leave holes.
    path.setFillRule(Qt::WindingFill);
    path.moveTo(points[0].first + sides[0]);
    for (int i = 1; i <= last; ++i)
        path.lineTo(points[i].first + sides[i]);
    const WidthPoint &end = points[last];
    path.arcTo(circleRect(end.first, end.second), 90 + QLineF(points[last - 1].first, end.first).angle(), -180);
    for (int i = last; i >= 0; --i)
        path.lineTo(points[i].first - sides[i]);
    const WidthPoint &start = points[0];
    // With a direction given, the arc is left out and filling closes the outline straight across.
    if (before.isNull())
        path.arcTo(circleRect(start.first, start.second), QLineF(start.first, points[1].first).angle() - 90, -180);
    return path;
}

qreal UBGeometryUtils::angleAtVertex(const QPointF &a, const QPointF &b, const QPointF &c)
{
    const qreal bc = distance(b, c);
    const qreal ac = distance(a, c);
    const qreal ab = distance(a, b);
    if (bc == 0 || ab == 0)
        return 180;
    // Law of cosines: sides of 1 and 1 with ac = √2 give 0, a right angle.
    qreal cosine = (bc * bc - ac * ac + ab * ab) / (2 * bc * ab);
    // Rounding can push the value just past 1 or -1, where acos gives NaN. A NaN from unusable
    // coordinates ends as an angle of 0.
    cosine = std::isnan(cosine) ? 1.0 : std::clamp(cosine, -1.0, 1.0);
    // Thresholds of strokes and recognition are tuned to this value of pi.
    return 180 * std::acos(cosine) / 3.14159;
}

QVector<QPointF> UBGeometryUtils::quadraticCurvePoints(const QPointF &start, const QPointF &control, const QPointF &end,
                                                       unsigned int count)
{
    QVector<QPointF> points;
    if (count < 2)
        return points;
    // The same points as QPainterPath::pointAtPercent, which measures the whole curve again for each of them.
    points.reserve(int(count) + 1);
    // Both ends are included: a count of 4 gives t = 0, 0.25, 0.5, 0.75 and 1.
    for (unsigned int i = 0; i <= count; ++i) {
        const qreal t = qreal(i) / count;
        points.append((1 - t) * (1 - t) * start + 2 * t * (1 - t) * control + t * t * end);
    }
    return points;
}

bool UBGeometryUtils::isFinitePoint(const QPointF &point)
{
    return std::isfinite(point.x()) && std::isfinite(point.y());
}

bool UBGeometryUtils::isBoardPoint(const QPointF &point)
{
    // A NaN fails both comparisons.
    return std::abs(point.x()) <= coordinateLimit && std::abs(point.y()) <= coordinateLimit;
}
