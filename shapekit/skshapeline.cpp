/*
 * Draws a straight line or an arrow from its corners and turns a line about its middle. Both paths
 * begin the shape in the kit, let the base class take in the values, shift the corners by origin
 * onto the page, draw, set the origin again and finish. Only the turning works in pixels.
 */
#include "shapekit/skshapeline.h"

#include "shapekit/skcatalogue.h"
#include "shapekit/skgeometry.h"
#include "shapekit/zelshapekit.h"

#include <cmath>

using namespace SKGeometry;

void SKShapeLine::init()
{
    SKPoints corners{SKPoint(0, 0), SKPoint(size.width, 0)};
    build(origin.x, origin.y, size.width, size.height, corners, 0, 0, nullptr);
}

void SKShapeLine::build(double x, double y, double width, double height, SKPoints &corners, int handle, float newAngle,
                        const std::vector<SKBuffer> *memberIds)
{
    const bool isArrow = type == SKArrow;
    // An arrow needs a second member for its head; the count must match the member ids drawn
    // below.
    if (corners.size() < 2 || !kit->beginShape(isArrow ? 2 : 1, memberIds))
        return;
    SKBaseShape::build(x, y, width, height, corners, handle, newAngle, memberIds);
    translatePoints(corners, origin.x, origin.y);
    drawPolyline(corners, kit->memberId(0));
    if (isArrow)
        drawArrowHead(corners[0], corners[1], kit->memberId(1));
    setOriginFromCorners(corners);
    kit->finishShape(corners);
}

void SKShapeLine::adjust(double x, double y, double width, double height, SKPoints &corners, int handle,
                         double presentAngle, float newAngle, const std::vector<SKBuffer> *memberIds)
{
    if (type != SKLine || corners.size() < 2 || !kit->beginShape(1, memberIds))
        return;
    SKBaseShape::build(x, y, width, height, corners, handle, newAngle, memberIds);
    translatePoints(corners, origin.x, origin.y);
    // Turned in pixels, since on a page that is not square a turn in fractions would distort the
    // line.
    const SKPoint centre = toPixels(midPoint(corners[0], corners[1]), page());
    // The corners already carry the present turn, so only the difference is added: from 30 to 45
    // degrees turns them by 15.
    const double turn = degToRad(double(newAngle) - presentAngle);
    for (int i = 0; i < 2; ++i) {
        const SKPoint end = toPixels(corners[i], page());
        const double dx = end.x - centre.x;
        const double dy = end.y - centre.y;
        corners[i].x = (dx * std::cos(turn) - dy * std::sin(turn) + centre.x) / page().width;
        corners[i].y = (dx * std::sin(turn) + dy * std::cos(turn) + centre.y) / page().height;
    }
    // Only two ends were turned, so further corners are dropped before drawing.
    corners.resize(2);
    drawPolyline(corners, kit->memberId(0));
    setOriginFromCorners(corners);
    kit->finishShape(corners);
}
