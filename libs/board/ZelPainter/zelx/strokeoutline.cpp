/*
 * Turns pen strokes into filled areas and tells whether a path comes near a point or an area.
 * Strokes first pass through withoutTightCurves, which replaces bends too tight for the pen, and
 * then through Qt's stroker. An open stroke has its round start added as a half circle, and the
 * same helper gives the round end separately. The distance tests flatten the path into straight
 * steps and measure those, so no outline is built for them. Nothing is stored between calls.
 */
#include "zelx/strokeoutline.h"

#include "zelx/pathblocks.h"

#include <QLineF>
#include <QPainterPathStroker>

#include <cmath>

namespace {

/** Between two steps along a tight bend, in radians. */
constexpr double stepAngle = 0.15;

/** By how much the way turns from one direction to the other. */
double turn(const QPointF &from, const QPointF &to)
{
    // Cross and dot product share the same scale, so the ways needn't be normalised. From (1, 0)
    // to (0, 2) they are 2 and 0, which gives a quarter turn. The sign, left or right, is dropped,
    // so the result lies between 0 and pi; a way of no length gives 0.
    const double cross = from.x() * to.y() - from.y() * to.x();
    return std::abs(std::atan2(cross, QPointF::dotProduct(from, to)));
}

double length(const QPointF &way)
{
    return std::hypot(way.x(), way.y());
}

QPointF shortStep(const QPointF &way)
{
    return way * qMin(0.5, 0.02 / length(way));
}

QPainterPath outline(const QPainterPath &path, double width, Qt::PenCapStyle ends)
{
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(ends);
    stroker.setJoinStyle(Qt::RoundJoin);
    return stroker.createStroke(withoutTightCurves(path, width));
}

/** Beyond the end of a line. It runs the same way round as the stroker's areas, or there would be a gap between them.
 */
QPainterPath halfCircle(const QPointF &from, const QPointF &end, double width)
{
    const QRectF circle(end.x() - width / 2, end.y() - width / 2, width, width);
    // Angles count counter-clockwise here and in arcTo, so the arc starts left of the direction
    // and sweeps clockwise around the tip. For a line from (0, 0) to (10, 0) and width 4 it runs
    // from (10, -2) over (12, 0) to (10, 2).
    const double side = QLineF(from, end).angle() + 90;
    QPainterPath half;
    half.arcMoveTo(circle, side);
    half.arcTo(circle, side, -180);
    half.closeSubpath();
    return half;
}

double distanceToLine(const QPointF &point, const QPointF &start, const QPointF &end)
{
    const QPointF along = end - start;
    const QPointF offset = point - start;
    const double squared = QPointF::dotProduct(along, along);
    // Limiting the share to 0..1 measures to the nearer end when the point lies beyond the line:
    // for (13, 4) and a line from (0, 0) to (10, 0), 1.3 becomes 1 and the distance is 5. A line
    // of no length counts as its start point.
    const double share = squared > 0 ? qBound(0.0, QPointF::dotProduct(offset, along) / squared, 1.0) : 0;
    return length(offset - share * along);
}

// Two lines that don't cross are closest at one of their four ends, so these checks are enough.
// Parallel lines lying on each other have no bounded intersection and are found by their ends.
bool areLinesNear(const QLineF &a, const QLineF &b, double distance)
{
    return a.intersects(b, nullptr) == QLineF::BoundedIntersection ||
           distanceToLine(a.p1(), b.p1(), b.p2()) <= distance || distanceToLine(a.p2(), b.p1(), b.p2()) <= distance ||
           distanceToLine(b.p1(), a.p1(), a.p2()) <= distance || distanceToLine(b.p2(), a.p1(), a.p2()) <= distance;
}

} // namespace

QPainterPath strokeOutline(const QPainterPath &path, double width)
{
    return outline(path, width, Qt::RoundCap);
}

QPainterPath openStrokeOutline(const QPainterPath &path, double width)
{
    if (path.elementCount() < 2)
        return {};
    QPainterPath area = outline(path, width, Qt::FlatCap);
    // Drawn from the second element to the first, so that it bulges away from the line. If the
    // path begins with a curve, the second element is its first control point, which gives the
    // direction at the start.
    area.addPath(halfCircle(path.elementAt(1), path.elementAt(0), width));
    return area;
}

QPainterPath roundEnd(const QPainterPath &path, double width)
{
    const int last = path.elementCount() - 1;
    // Before the end of a curve comes its second control point, so the half circle follows the
    // direction in which the curve arrives.
    return last > 0 ? halfCircle(path.elementAt(last - 1), path.elementAt(last), width) : QPainterPath();
}

QPainterPath withoutTightCurves(const QPainterPath &path, double penWidth)
{
    QPainterPath result;
    result.setFillRule(path.fillRule());
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element &element = path.elementAt(i);
        if (element.isMoveTo()) {
            result.moveTo(element);
        } else if (element.isLineTo()) {
            result.lineTo(element);
        } else {
            // A curve takes three elements: two control points and its end. It starts where the
            // element before it ended, and the loop has to skip the other two.
            const QPointF start = path.elementAt(i - 1);
            const QPointF control1 = element;
            const QPointF control2 = path.elementAt(i + 1);
            const QPointF end = path.elementAt(i + 2);
            i += 2;
            const QPointF across = control2 - control1;
            // A curve that returns to its start has nothing between its control points.
            const double angle = across.isNull() ? turn(control1 - start, end - control2)
                                                 : turn(control1 - start, across) + turn(across, end - control2);
            const double way = length(control1 - start) + length(across) + length(end - control2);
            // Length divided by angle is roughly the radius of the bend, which must reach the pen
            // width for the curve to stay. With a pen of 10, a half turn needs control lines of
            // about 31.4 units in total. A straight curve has angle 0 and always stays.
            if (way >= angle * penWidth) {
                result.cubicTo(control1, control2, end);
                continue;
            }
            // Both ends keep the direction in which the line goes on there.
            result.lineTo(start + shortStep(control1 - start));
            // A half turn gives 21 steps. The loop leaves out both ends, as the points around it
            // already set them.
            const int steps = int(std::ceil(angle / stepAngle));
            for (int step = 1; step < steps; ++step) {
                const double t = double(step) / steps;
                const double u = 1 - t;
                result.lineTo(u * u * u * start + 3 * u * u * t * control1 + 3 * u * t * t * control2 +
                              t * t * t * end);
            }
            result.lineTo(end - shortStep(end - control2));
            result.lineTo(end);
        }
    }
    return result;
}

QPolygonF withoutFlatCorners(const QPolygonF &polygon, double tolerance)
{
    // One after the other they would cut off a gentle bend.
    const int mostInARow = 4;
    QPolygonF kept;
    kept.reserve(polygon.size());
    int inARow = 0;
    for (int i = 0; i < polygon.size(); ++i) {
        // The first and the last point always stay. After four dropped corners the next one is
        // kept without a test, and the count starts again.
        if (i > 0 && i + 1 < polygon.size() && inARow < mostInARow) {
            const QPointF corner = polygon.at(i) - kept.last();
            const QPointF next = polygon.at(i + 1) - kept.last();
            const double cross = std::abs(corner.x() * next.y() - corner.y() * next.x());
            const double along = QPointF::dotProduct(corner, next);
            const double way = QPointF::dotProduct(next, next);
            // Cross divided by the length of next is the corner's distance from the line;
            // comparing squares saves the root. From (0, 0) over (5, 0.1) to (10, 0), cross is 1
            // and way 100, so a tolerance of 0.2 drops the corner, as 1 <= 4. The limits on along
            // keep a corner that overshoots: from (0, 0) over (10, 0) to (5, 0), along is 50 but
            // way only 25.
            if (along >= 0 && along <= way && cross * cross <= tolerance * tolerance * way) {
                ++inARow;
                continue;
            }
        }
        inARow = 0;
        kept.append(polygon.at(i));
    }
    kept.squeeze();
    return kept;
}

bool isPathNear(const QPainterPath &path, QPointF point, double distance)
{
    PathBlocks blocks;
    blocks.extend(path);
    // The square only narrows down the pieces to look at; the distance to each straight step
    // decides.
    const QRectF reach(point.x() - distance, point.y() - distance, 2 * distance, 2 * distance);
    for (const QPolygonF &way : blocks.piecesNear(path, reach).toSubpathPolygons()) {
        for (int i = 1; i < way.size(); ++i) {
            if (distanceToLine(point, way.at(i - 1), way.at(i)) <= distance)
                return true;
        }
    }
    return false;
}

bool isPathNear(const QPainterPath &path, const QPainterPath &area, double distance)
{
    for (int i = 0; i < path.elementCount(); ++i) {
        // Control points may lie far off the curve and would give false hits, so only the end of
        // each curve is tested.
        const bool isControlPoint = path.elementAt(i).isCurveTo();
        if (isControlPoint)
            i += 2;
        if (area.contains(path.elementAt(i)))
            return true;
    }
    // No corner lies inside, but the way between two of them may pass.
    const QList<QPolygonF> edges = area.toSubpathPolygons();
    PathBlocks blocks;
    blocks.extend(path);
    // Grown by the distance, as a piece outside the area may still be near enough to its edge.
    const QRectF reach = area.controlPointRect().adjusted(-distance, -distance, distance, distance);
    for (const QPolygonF &way : blocks.piecesNear(path, reach).toSubpathPolygons()) {
        for (int i = 1; i < way.size(); ++i) {
            const QLineF step(way.at(i - 1), way.at(i));
            for (const QPolygonF &edge : edges) {
                for (int k = 1; k < edge.size(); ++k) {
                    if (areLinesNear(step, QLineF(edge.at(k - 1), edge.at(k)), distance))
                        return true;
                }
            }
        }
    }
    return false;
}
