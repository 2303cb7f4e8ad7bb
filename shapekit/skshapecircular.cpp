/*
 * Builds circles, arcs and ellipses from three control points each. A drawing build first has the
 * kit begin the shape with its number of members, lets the base class take in the new values, and
 * shifts the points by origin onto the page. It then works out radii and axes in pixels, puts the
 * handles back where they belong, draws the members under the kit's ids, and sets a new origin
 * before finishShape gets the points. Points are stored as page fractions, so pixel lengths are
 * divided by the page's width and height separately.
 */
#include "shapekit/skshapecircular.h"

#include "shapekit/skgeometry.h"
#include "shapekit/zelshapekit.h"

#include <algorithm>
#include <cmath>

using namespace SKGeometry;

namespace {

// For control points that are not drag handles: they start with valid at 0, unlike the handles
// beside them.
SKPoint fixedPoint(double x, double y)
{
    SKPoint point(x, y);
    point.valid = 0;
    return point;
}

/** Moves an end of an arc along its ray to this distance; one that lies on the centre goes to the right of it. */
SKPoint onArc(const SKPoint &end, const SKPoint &centre, double radius)
{
    if (isSamePlace(centre, end))
        return offset(centre, radius, 0);
    // With the centre at (0, 0) and radius 100, an end at (30, 40) has length 50 and goes to (60,
    // 80).
    const double length = distance(centre, end);
    return offset(centre, (end.x - centre.x) / length * radius, (end.y - centre.y) / length * radius);
}

/** Length of a handle's offset without the part that lies along the other axis. */
double acrossAxis(const SKPoint &centre, const SKPoint &handle, const SKPoint &otherAxis)
{
    if (isSamePlace(centre, otherAxis))
        return distance(centre, handle);
    // Pythagoras on the offset and its share along the other axis: a handle at (30, 40) beside a
    // horizontal axis has 30 along it, which leaves 40. The max keeps a rounding error below 0 out
    // of the root.
    const SKPoint e(handle.x - centre.x, handle.y - centre.y);
    const SKPoint other(otherAxis.x - centre.x, otherAxis.y - centre.y);
    const double along = (e.x * other.x + e.y * other.y) / distance(centre, otherAxis);
    return std::sqrt(std::max(0.0, e.x * e.x + e.y * e.y - along * along));
}

} // namespace

void SKShapeCircular::init()
{
    const double w = size.width;
    const double h = size.height;
    SKPoints points{fixedPoint(w / 2, h / 2), fixedPoint(0, 0), SKPoint(w, h / 2)};
    build(origin.x, origin.y, w, h, points, 1, 0, nullptr);
}

void SKShapeCircular::build(double x, double y, double width, double height, SKPoints &points, int handle,
                            float newAngle, const std::vector<SKBuffer> *memberIds)
{
    // The size test comes first, so too few points return before the kit begins a shape.
    if (points.size() < 3 || !kit->beginShape(1, memberIds))
        return;
    points.resize(3);
    SKBaseShape::build(x, y, width, height, points, handle, newAngle, memberIds);
    translatePoints(points, origin.x, origin.y);

    // A reference into the list, so the list must not be resized from here on.
    const SKPoint &centre = points[0];
    // The larger of the two pixel offsets counts, not the straight distance: a handle dragged 30
    // across and 40 down gives radius 40.
    const float radius = float(
        std::max(std::abs(centre.x - points[2].x) * page().width, std::abs(centre.y - points[2].y) * page().height));
    // A radius of 100 pixels on a page of 1000 by 500 is 0.1 across but 0.2 down; one shared
    // fraction would give an oval.
    points[1].moveTo(offset(centre, -radius / page().width, -radius / page().height));
    points[2] = offset(centre, radius / page().width, 0);

    drawCircle(points, kit->memberId(0));
    setOriginFromCorners(points);
    kit->finishShape(points);
}

void SKShapePartialCircle::init()
{
    const double w = size.width;
    const double h = size.height;
    // The centre is at the bottom left with one end above it and one to its right, which makes a
    // quarter circle.
    SKPoints points{SKPoint(0, 0), fixedPoint(0, h), SKPoint(w, h)};
    build(origin.x, origin.y, w, h, points, 0, 0, nullptr);
}

void SKShapePartialCircle::build(double x, double y, double width, double height, SKPoints &points, int handle,
                                 float newAngle, const std::vector<SKBuffer> *memberIds)
{
    if (points.size() < 3)
        return;
    if (handle == 1) {
        // The centre cannot be dragged.
        SKBaseShape::build(x, y, width, height, points, handle, newAngle, memberIds);
        return;
    }
    // Two members: the hidden polyline through the control points has id 0, the arc id 1.
    if (!kit->beginShape(2, memberIds))
        return;
    points.resize(3);
    SKBaseShape::build(x, y, width, height, points, handle, newAngle, memberIds);
    translatePoints(points, origin.x, origin.y);

    const SKPoint centre = toPixels(points[1], page());
    SKPoint first = toPixels(points[0], page());
    SKPoint second = toPixels(points[2], page());
    // The dragged end sets the radius; the other end keeps its direction and follows to the new
    // distance, so both lie on one circle.
    const double radius = distance(centre, handle == 0 ? first : second);
    if (handle == 0) {
        second = onArc(second, centre, radius);
        points[2].moveTo(toNormalized(second, page()));
    } else {
        first = onArc(first, centre, radius);
        points[0].moveTo(toNormalized(first, page()));
    }

    // A copy, so that hiding the polyline does not change the kit's own style.
    SKShapeConfig hidden = kit->config;
    hidden.lineColour = SKBuffer::makeZeroColour();
    hidden.fillColour = SKBuffer::makeZeroColour();
    hidden.visible = 0;
    drawPolylineWithStyle(points, kit->memberId(0), hidden);
    // The radius goes out as a fraction of the page width, the angles as seen from the centre. For
    // a new shape they are 3 pi / 2 (above) and 0 (right).
    drawArc(points[1], radius / page().width, directionAngle(first, centre), directionAngle(second, centre), {1, 1, 1},
            kit->memberId(1));
    setOriginFromCorners(points);
    kit->finishShape(points);
}

void SKShapeEllipse::init()
{
    const double w = size.width;
    // Makes the height 0.618 of the width in pixels: a width of 0.5 on a page of 1000 by 500 is
    // 500 pixels, so the height is 309 pixels, or 0.618 of the page.
    const double h = w * page().width * goldenRatio / page().height;
    SKPoints points{fixedPoint(w / 2, h / 2), SKPoint(w / 2, 0), SKPoint(w, h / 2)};
    build(origin.x, origin.y, w, size.height, points, 1, 0, nullptr);
}

void SKShapeEllipse::build(double x, double y, double width, double height, SKPoints &points, int handle,
                           float newAngle, const std::vector<SKBuffer> *memberIds)
{
    if (points.size() < 3 || !kit->beginShape(1, memberIds))
        return;
    points.resize(3);
    SKBaseShape::build(x, y, width, height, points, handle, newAngle, memberIds);
    translatePoints(points, origin.x, origin.y);

    const SKPoint centre = toPixels(points[0], page());
    const SKPoint vertical = toPixels(points[1], page());
    const SKPoint horizontal = toPixels(points[2], page());
    const bool verticalDragged = handle == 1;
    // The half axis that is not dragged keeps its full length, while the dragged one counts only
    // its part across the other axis, so a sideways drag does not lengthen it.
    const double a = verticalDragged ? distance(centre, horizontal) : acrossAxis(centre, horizontal, vertical);
    const double b = verticalDragged ? acrossAxis(centre, vertical, horizontal) : distance(centre, vertical);

    // The dragged handle goes back onto its axis, on the side where the user left it.
    const double turn = degToRad(newAngle);
    SKPoint onAxis = rotateAround(verticalDragged ? offset(centre, 0, -b) : offset(centre, a, 0), centre, turn);
    // A negative cosine means that the handle was pulled past the centre. With a half axis of 0
    // the cosine is NaN, the test fails and the point stays.
    if (cosineAtVertex(centre, onAxis, verticalDragged ? vertical : horizontal) < 0)
        onAxis = pointMirror(centre, onAxis);
    points[verticalDragged ? 1 : 2].moveTo(toNormalized(onAxis, page()));
    emit(points, centre, a, b);
}

// Takes only the lengths of the half axes from the old points and sets both handles afresh from
// newAngle, above and to the right before turning. The present angle is therefore not needed, and
// a handle that was mirrored in build returns to its standard side.
void SKShapeEllipse::adjust(double x, double y, double, double, SKPoints &points, int, double, float newAngle,
                            const std::vector<SKBuffer> *memberIds)
{
    if (points.size() < 3 || !kit->beginShape(1, memberIds))
        return;
    points.resize(3);
    translatePoints(points, x, y);
    const SKPoint centre = toPixels(points[0], page());
    const double a = distance(centre, toPixels(points[2], page()));
    const double b = distance(centre, toPixels(points[1], page()));
    const double turn = degToRad(newAngle);
    points[1].moveTo(toNormalized(rotateAround(offset(centre, 0, -b), centre, turn), page()));
    points[2].moveTo(toNormalized(rotateAround(offset(centre, a, 0), centre, turn), page()));
    emit(points, centre, a, b);
}

void SKShapeEllipse::emit(SKPoints &points, const SKPoint &centre, double halfWidth, double halfHeight)
{
    const SKPoints box{toNormalized(offset(centre, -halfWidth, -halfHeight), page()),
                       toNormalized(offset(centre, halfWidth, halfHeight), page())};
    drawEllipse(box, kit->memberId(0));
    // The origin comes from the unturned box, not from the handles, and the points are then made
    // relative to it.
    origin = minCorner(box);
    translatePoints(points, -origin.x, -origin.y);
    kit->finishShape(points);
}
