/*
 * Lays out, reshapes and turns four-sided shapes. init makes the corners of a new shape and hands
 * them to build, the path a dragged corner takes too: build converts to pixels, lets applyRule
 * restore what the kind demands, then sends outline and record through the kit. adjust turns
 * finished corners about pivot and applies no rule. Corners arrive as fractions of the page, but
 * rules and rotations need pixels, because on a page that is not square fractions would distort
 * angles and lengths. Drawing happens only between a successful beginShape and finishShape.
 */
#include "shapekit/skshapequardangle.h"

#include "shapekit/skcatalogue.h"
#include "shapekit/skgeometry.h"
#include "shapekit/sktrapezoidrules.h"
#include "shapekit/zelshapekit.h"

#include <algorithm>
#include <cmath>

using namespace SKGeometry;

namespace {

const double halfRoot = std::sqrt(0.5);

// The angle is cut to one turn and taken from 360, so 450 degrees enters the rotation as 270.
SKFrame frameOf(float angle)
{
    SKMatrix3 turn;
    turn.rotate(degToRad(double(360 - std::fmod(angle, 360.0f))));
    return {turn.map(SKPoint(1, 0)), turn.map(SKPoint(0, 1))};
}

/** Where the dragged corner of a square has to lie: on a diagonal through the opposite corner. */
SKPoint onDiagonal(const SKPoint &dragged, const SKPoint &opposite, const SKFrame &frame)
{
    // With u to the right and v down, take a corner 10 right of and 6 above the opposite one:
    // alongU is 10, alongV is -6, so the diagonal is rising. beside is trunc(-2.83) = -2, the
    // corner moves along u and lands 6 right and 6 above. The shorter extent becomes the side.
    const SKPoint d(dragged.x - opposite.x, dragged.y - opposite.y);
    const double alongU = d.x * frame.u.x + d.y * frame.u.y;
    const double alongV = d.x * frame.v.x + d.y * frame.v.y;
    // Whole pixels decide, so a corner less than one pixel beside an axis lies on it.
    const bool right = std::trunc(alongU) >= 0;
    const bool above = std::trunc(-alongV) >= 0;
    const bool rising = right == above;
    const double beside = std::trunc(rising ? -(alongU + alongV) * halfRoot : (alongU - alongV) * halfRoot);
    const bool moveAlongU = rising ? (beside < 0) == right : (beside >= 0) == right;
    const double sign = rising ? -1 : 1;
    const SKPoint diagonal((frame.u.x + sign * frame.v.x) * halfRoot, (frame.u.y + sign * frame.v.y) * halfRoot);
    return intersectDirections(moveAlongU ? frame.u : frame.v, dragged, diagonal, opposite);
}

} // namespace

void SKShapeQuardangle::init()
{
    const double w = size.width;
    const double h = size.height;
    const double goldenHeight = w * page().width * goldenRatio / page().height;
    const double inset = w * goldenRatio * 0.5; // the sides of parallelogram and trapezoids lean by 30 degrees
    SKPoints corners;
    switch (type) {
    case SKQuadrilateral:
        corners = {SKPoint(w / 5, goldenHeight / 5), SKPoint(w, 0), SKPoint(w, goldenHeight), SKPoint(0, goldenHeight)};
        break;
    case SKRectangle:
        corners = {SKPoint(0, 0), SKPoint(w, 0), SKPoint(w, goldenHeight), SKPoint(0, goldenHeight)};
        break;
    case SKSquare: {
        // Equal sides need a detour through pixels: a width of 0.2 on a page of 1000 by 500 is 200
        // pixels, which is 0.4 of the height.
        const double side = w * page().width / page().height;
        corners = {SKPoint(0, 0), SKPoint(w, 0), SKPoint(w, side), SKPoint(0, side)};
        break;
    }
    case SKRhombus:
        // The third corner is only a placeholder in the centre. build runs with handle 0, and the
        // rhombus rule mirrors the top corner to the bottom.
        corners = {SKPoint(w / 2, 0), SKPoint(w, h / 2), SKPoint(w / 2, h / 2), SKPoint(0, h / 2)};
        break;
    case SKParallelogram:
        corners = {SKPoint(inset, 0), SKPoint(w, 0), SKPoint(w - inset, goldenHeight), SKPoint(0, goldenHeight)};
        break;
    case SKTrapezoid:
    case SKIsoscelesTrapezoid:
        corners = {SKPoint(inset, 0), SKPoint(w - inset, 0), SKPoint(w, goldenHeight), SKPoint(0, goldenHeight)};
        break;
    case SKRightTrapezoid:
        corners = {SKPoint(0, 0), SKPoint(w - inset, 0), SKPoint(w, goldenHeight), SKPoint(0, goldenHeight)};
        break;
    default:
        return;
    }
    build(origin.x, origin.y, w, h, corners, 0, 0, nullptr);
}

bool SKShapeQuardangle::hasCorners(const SKPoints &corners) const
{
    // The rules and pivot index four corners; a free quadrilateral skips both and needs just one.
    return type == SKQuadrilateral ? !corners.empty() : corners.size() >= 4;
}

void SKShapeQuardangle::build(double x, double y, double width, double height, SKPoints &corners, int handle,
                              float newAngle, const std::vector<SKBuffer> *memberIds)
{
    // The corner check goes first, so a list that is too short takes no ids from the host.
    if (!hasCorners(corners) || !kit->beginShape(1, memberIds))
        return;
    SKBaseShape::build(x, y, width, height, corners, handle, newAngle, memberIds);
    translatePoints(corners, origin.x, origin.y);

    const SKPoint pageSize(page().width, page().height);
    // The rule works on a copy. If its result is not finite, the corners are drawn as they were
    // dragged.
    SKPoints pixels = corners;
    for (SKPoint &corner : pixels)
        corner.multiply(pageSize);
    applyRule(pixels, handle, frameOf(newAngle));
    for (SKPoint &corner : pixels)
        corner.divide(pageSize);
    if (isFinite(pixels))
        corners = pixels;

    drawPolyline(closed(corners), kit->memberId(0));
    setBoundsFromCornersRelative(corners);
    kit->finishShape(corners);
}

/** Without an answer (corners at one place where a direction is needed) the result is not finite. */
void SKShapeQuardangle::applyRule(SKPoints &p, int dragged, const SKFrame &frame) const
{
    if (type == SKTrapezoid)
        return applyTrapezoidRule(p, dragged, frame);
    if (type == SKRightTrapezoid)
        return applyRightTrapezoidRule(p, dragged, frame);
    if (type == SKIsoscelesTrapezoid)
        return applyIsoscelesTrapezoidRule(p, dragged, frame);
    // A free quadrilateral has nothing to restore. The range check protects the indexing below;
    // the trapezoid rules have returned by now and sort out the handle themselves.
    if (type == SKQuadrilateral || dragged < 0 || dragged > 3)
        return;

    SKPoint &corner = p[std::size_t(dragged)];
    SKPoint &next = p[std::size_t((dragged + 1) % 4)];
    SKPoint &opposite = p[std::size_t((dragged + 2) % 4)];
    SKPoint &previous = p[std::size_t((dragged + 3) % 4)];
    switch (type) {
    case SKRectangle:
        // The dragged and the opposite corner stay; the other two become crossings of axis lines
        // through them.
        next.moveTo(intersectDirections(frame.u, corner, frame.v, opposite));
        previous.moveTo(intersectDirections(frame.v, corner, frame.u, opposite));
        break;
    case SKSquare: {
        corner.moveTo(onDiagonal(corner, opposite, frame));
        const SKPoint middle = midPoint(corner, opposite);
        // Half the diagonal, turned a quarter turn each way, gives the other two corners, so their
        // earlier places do not matter.
        const SKPoint half(corner.x - middle.x, corner.y - middle.y);
        next.moveTo(SKPoint(middle.x + half.y, middle.y - half.x));
        previous.moveTo(SKPoint(middle.x - half.y, middle.y + half.x));
        break;
    }
    case SKRhombus: {
        // The corner may move only on the perpendicular through the middle of the other diagonal.
        // With that diagonal from (0, 5) to (10, 5), a drag to (7, -3) ends at (5, -3), and the
        // opposite corner goes to (5, 13).
        const SKPoint middle = midPoint(next, previous);
        const SKPoint across(-(previous.y - next.y), previous.x - next.x);
        if (!isSamePlace(next, previous)) // pressed flat, any diagonal will do
            corner.moveTo(footOfPerpendicular(corner, middle, offset(middle, across.x, across.y)));
        opposite.moveTo(pointMirror(middle, corner));
        break;
    }
    case SKParallelogram:
        opposite.moveTo(pointMirror(midPoint(next, previous), corner));
        break;
    default:
        break;
    }
}

void SKShapeQuardangle::adjust(double x, double y, double, double, SKPoints &corners, int, double presentAngle,
                               float newAngle, const std::vector<SKBuffer> *memberIds)
{
    if (!hasCorners(corners) || !kit->beginShape(1, memberIds))
        return;
    SKPoints pixels;
    for (const SKPoint &corner : corners)
        pixels.push_back(toPixels(corner, page()));
    const SKPoint centre = pivot(pixels);
    // The corners already stand at presentAngle, so only the difference is applied: from 30 to 45
    // degrees is a turn of 15.
    const double turn = degToRad(double(newAngle) - presentAngle);
    for (std::size_t i = 0; i < corners.size(); ++i)
        corners[i].moveTo(toNormalized(rotateAround(pixels[i], centre, turn), page()));
    translatePoints(corners, x, y);
    drawPolyline(closed(corners), kit->memberId(0));
    setBoundsFromCornersRelative(corners);
    kit->finishShape(corners);
}

SKPoint SKShapeQuardangle::pivot(const SKPoints &p) const
{
    if (type == SKQuadrilateral)
        return halfExtents(p);
    // Relies on the trapezoid kinds being numbered above SKParallelogram. For the kinds below, the
    // diagonals halve each other.
    if (type <= SKParallelogram)
        return midPoint(p[0], p[2]);
    // In a trapezoid thinner than a pixel the diagonals lie on each other, and rounding would say where they cross.
    const double across = std::abs(cross3(vector3(p[0], p[2]), vector3(p[1], p[3]))[2]);
    // The cross product divided by the longer diagonal is how far the shorter one reaches across
    // it, which must be at least a pixel. With all corners at one place both sides are 0 and the
    // test passes, hence the check of the crossing.
    if (across >= std::max(distance(p[0], p[2]), distance(p[1], p[3]))) {
        const SKPoint crossing = intersectLines(p[0], p[2], p[1], p[3]);
        if (isFinite(SKPoints{crossing}))
            return crossing;
    }
    return SKPoint((p[0].x + p[1].x + p[2].x + p[3].x) / 4, (p[0].y + p[1].y + p[2].y + p[3].y) / 4);
}
