/*
 * Lays out, reshapes and turns triangles. init computes three vertices, appends the middle of
 * their box and goes through build, where applyRule moves one vertex so that the kind holds again
 * after a drag. adjust only rotates, about the fourth entry of the corner list. The rules use
 * distances and rotations between the vertices themselves, so unlike those for quadrangles they
 * need no axes and no angle. In the right-angled kinds the second vertex carries the right angle.
 */
#include "shapekit/skshapetriangle.h"

#include "shapekit/skcatalogue.h"
#include "shapekit/skgeometry.h"
#include "shapekit/zelshapekit.h"

#include <algorithm>
#include <cmath>

using namespace SKGeometry;

namespace {

/** Puts a point at the given distance from another, in the direction in which it lies. */
SKPoint atDistance(const SKPoint &from, const SKPoint &towards, double length)
{
    const double factor = length / distance(from, towards);
    return SKPoint(from.x + (towards.x - from.x) * factor, from.y + (towards.y - from.y) * factor);
}

} // namespace

void SKShapeTriangle::init()
{
    const double w = size.width;
    const double h = size.height;
    SKPoints corners;
    switch (type) {
    case SKTriangle:
    case SKIsoscelesTriangle:
        corners = {SKPoint(w / 2, 0), SKPoint(0, h), SKPoint(w, h)};
        break;
    case SKRightTriangle:
    case SKIsoscelesRightTriangle: {
        // The height is turned into pixels and back into a fraction of the width. A height of 0.3
        // on a page of 1000 by 500 is 150 pixels, so equal legs give 0.15.
        const double leg = h * page().height / page().width * (type == SKRightTriangle ? 1 / std::sqrt(3.0) : 1.0);
        corners = {SKPoint(0, 0), SKPoint(0, h), SKPoint(leg, h)};
        break;
    }
    case SKEquilateralTriangle: {
        // The shorter side of the box limits the triangle: a box of 200 by 100 pixels gives sides
        // of 100 and a height of about 87.
        const double side = std::min(w * page().width, h * page().height);
        const double dx = side * std::cos(pi / 3) / page().width;
        const double dy = side * std::sin(pi / 3) / page().height;
        corners = {SKPoint(w / 2, 0), SKPoint(w / 2 - dx, dy), SKPoint(w / 2 + dx, dy)};
        break;
    }
    default:
        return;
    }
    corners.push_back(halfExtents(corners));
    build(origin.x, origin.y, w, h, corners, 0, 0, nullptr);
}

void SKShapeTriangle::build(double x, double y, double width, double height, SKPoints &corners, int handle,
                            float newAngle, const std::vector<SKBuffer> *memberIds)
{
    // Four entries are required although only three are used for drawing, because the fourth is
    // the pivot.
    if (type == SKUnnamedTriangle || corners.size() < 4 || !kit->beginShape(1, memberIds))
        return;
    SKPoints vertices(corners.begin(), corners.begin() + 3);
    SKBaseShape::build(x, y, width, height, vertices, handle, newAngle, memberIds);

    SKPoints pixels;
    for (const SKPoint &vertex : vertices)
        pixels.push_back(toPixels(vertex, page()));
    applyRule(pixels, handle);
    if (isFinite(pixels)) {
        for (int i = 0; i < 3; ++i)
            vertices[i].moveTo(toNormalized(pixels[i], page()));
    }

    translatePoints(vertices, origin.x, origin.y);
    drawPolyline(closed(vertices), kit->memberId(0));
    setBoundsFromCornersRelative(vertices);
    // The caller gets back the three vertices only. The new middle goes into the record alone,
    // flagged as not valid.
    std::copy(vertices.begin(), vertices.end(), corners.begin());
    vertices.push_back(halfExtents(vertices));
    vertices.back().valid = 0;
    kit->finishShape(vertices);
}

/** Works in pixels, because right angles and equal sides hold on the screen. Without an answer it is not finite. */
void SKShapeTriangle::applyRule(SKPoints &p, int dragged) const
{
    switch (type) {
    case SKRightTriangle:
        // A closed leg has no direction that the other one could follow.
        if (isSamePlace(p[1], p[dragged == 0 ? 0 : 2]))
            break;
        // The leg that was not dragged keeps its length and only takes a new direction. After a
        // drag of vertex 1 or 2, vertex 2 stays and vertex 0 is the one that follows.
        if (dragged == 0)
            p[2] = atDistance(p[1], rotateAround(p[0], p[1], pi / 2), distance(p[1], p[2]));
        else
            p[0] = atDistance(p[1], rotateAround(p[2], p[1], -pi / 2), distance(p[1], p[0]));
        break;
    case SKIsoscelesRightTriangle:
        if (dragged == 0)
            p[2] = rotateAround(p[0], p[1], pi / 2);
        else
            p[0] = rotateAround(p[2], p[1], -pi / 2);
        break;
    case SKIsoscelesTriangle: {
        if (isSamePlace(p[1], p[2]))
            break;
        // The apex must stand over the middle of the base. With a base from 0 to 100 and the apex
        // dragged to 70, vertex 2 stays at 100 and vertex 1 moves to 40.
        const SKPoint foot = projectOntoLine(p[0], p[1], p[2]);
        if (dragged == 1)
            p[2] = pointMirror(foot, p[1]);
        else
            p[1] = pointMirror(foot, p[2]);
        break;
    }
    case SKEquilateralTriangle:
        if (dragged == 0)
            p[2] = rotateAround(p[0], p[1], pi / 3);
        else
            p[0] = rotateAround(p[1], p[2], pi / 3);
        break;
    default:
        break;
    }
}

void SKShapeTriangle::adjust(double x, double y, double, double, SKPoints &corners, int, double presentAngle,
                             float newAngle, const std::vector<SKBuffer> *memberIds)
{
    if (type == SKUnnamedTriangle || corners.size() < 4 || !kit->beginShape(1, memberIds))
        return;
    corners.resize(4);
    translatePoints(corners, x, y);
    // The stored pivot is used rather than a new middle: the box of a triangle changes with its
    // angle, so a recomputed centre would let the shape wander.
    const SKPoint centre = toPixels(corners[3], page());
    const double turn = degToRad(double(newAngle) - presentAngle);
    for (int i = 0; i < 3; ++i)
        corners[i].moveTo(toNormalized(rotateAround(toPixels(corners[i], page()), centre, turn), page()));

    const SKPoints vertices(corners.begin(), corners.begin() + 3);
    drawPolyline(closed(vertices), kit->memberId(0));
    // The pivot shifts together with the vertices, so it keeps its place relative to them. Only
    // origin is updated here, not size.
    origin = minCorner(vertices);
    translatePoints(corners, -origin.x, -origin.y);
    kit->finishShape(corners);
}
