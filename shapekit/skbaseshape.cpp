/*
 * Gives shapes their default behaviour and the tools with which they draw through the kit. The
 * drawing methods pass on points and an id; lines and outlines take the kit's current style unless
 * one is given. Arrow heads and corner marks are measured in pixels and turned back into
 * normalized points before they are sent. The methods for bounds keep origin, size and corners in
 * step.
 */
#include "shapekit/skbaseshape.h"

#include "shapekit/skgeometry.h"
#include "shapekit/zelshapekit.h"

#include <algorithm>

using namespace SKGeometry;

void SKBaseShape::setTypeAndId(std::uint32_t shapeType, const SKBuffer &id)
{
    type = shapeType;
    itemId = id;
}

void SKBaseShape::setRect(double x, double y, double width, double height)
{
    origin = SKPoint(x, y);
    size = {width, height};
}

void SKBaseShape::build(double x, double y, double width, double height, SKPoints &corners, int, float,
                        const std::vector<SKBuffer> *)
{
    if (kit->mode == 2 && !corners.empty()) {
        // At the end of a drag the corners start at the origin again; the shape itself stays where it is.
        const SKPoint smallest = minCorner(corners);
        // The two shifts cancel out. With x = 10 and corners at x = -2 and 3, the corners become 0
        // and 5 and x becomes 8, so the right one still lies at 13.
        translatePoints(corners, -smallest.x, -smallest.y);
        x += smallest.x;
        y += smallest.y;
    }
    setRect(x, y, width, height);
}

void SKBaseShape::adjust(double, double, double, double, SKPoints &, int, double, float, const std::vector<SKBuffer> *)
{}

void SKBaseShape::drawPolyline(const SKPoints &points, const SKBuffer &id)
{
    kit->drawPrimitive(points, SKDrawPolygon, id);
}

void SKBaseShape::drawPolylineWithStyle(const SKPoints &points, const SKBuffer &id, const SKShapeConfig &style)
{
    kit->drawPrimitive(points, SKDrawPolygon, id, &style);
}

void SKBaseShape::drawLine(const SKPoint &a, const SKPoint &b, const SKBuffer &id)
{
    kit->drawPrimitive({a, b}, SKDrawLine, id);
}

void SKBaseShape::drawCircle(const SKPoints &points, const SKBuffer &id)
{
    kit->drawPrimitive(points, SKDrawCircle, id);
}

void SKBaseShape::drawEllipse(const SKPoints &points, const SKBuffer &id)
{
    kit->drawPrimitive(points, SKDrawEllipse, id);
}

void SKBaseShape::drawArc(const SKPoint &centre, double radius, double startAngle, double endAngle,
                          const std::array<std::uint8_t, 3> &flags, const SKBuffer &id)
{
    kit->drawArc(centre, radius, startAngle, endAngle, flags, id);
}

void SKBaseShape::drawArrowHead(const SKPoint &tail, const SKPoint &tip, const SKBuffer &id)
{
    struct Head
    {
        std::uint32_t lineWidth;
        double length;
        double halfWidth;
    };
    static const Head heads[] = {{1, 3, 2.5}, {2, 4, 3.3},  {3, 5, 4.3},  {4, 6, 5},   {6, 8, 7},
                                 {8, 12, 10}, {12, 10, 14}, {16, 14, 18}, {24, 22, 26}};
    // Used for line widths that the table doesn't list, since only an exact match replaces it.
    Head head{0, 6, 5};
    for (const Head &candidate : heads) {
        if (candidate.lineWidth == kit->config.lineWidth)
            head = candidate;
    }
    // The sizes in the table are meant for a page 1280 wide. On one of 640, line width 2 gives a
    // head 2 pixels long and 1.65 to each side.
    const double perUnit = page().width / 1280;
    const SKPoint a = toPixels(tail, page());
    const SKPoint b = toPixels(tip, page());
    const double length = distance(a, b);
    // The tip is both first and last point, which closes the triangle. If tail and tip coincide
    // there is no direction, and all four points stay on the tip.
    SKPoints points(4, tip);
    if (length > 0) {
        // "back" runs from the tip towards the tail, "aside" at a right angle to it. For a line
        // from (0, 0) to (100, 0) with width 4 on a page 1280 wide, the other two corners are (94,
        // -5) and (94, 5).
        const SKPoint back(-(b.x - a.x) / length * head.length * perUnit,
                           -(b.y - a.y) / length * head.length * perUnit);
        const SKPoint aside((b.y - a.y) / length * head.halfWidth * perUnit,
                            -(b.x - a.x) / length * head.halfWidth * perUnit);
        points[1] = toNormalized(offset(b, back.x + aside.x, back.y + aside.y), page());
        points[2] = toNormalized(offset(b, back.x - aside.x, back.y - aside.y), page());
    }

    SKShapeConfig style = kit->config;
    // A dashed line still gets a head with a solid edge. The first colour byte is set before the
    // fill takes the colour over, so edge and fill match.
    style.lineStyle = 0;
    if (style.lineColour.length() == 4)
        style.lineColour.data[0] = 255;
    style.fillColour = style.lineColour;
    drawPolylineWithStyle(points, id, style);
}

void SKBaseShape::drawCornerMark(const SKPoint &a, const SKPoint &vertex, const SKPoint &b, const SKBuffer &id)
{
    const SKPoint corner = toPixels(vertex, page());
    const SKPoint first = toPixels(a, page());
    const SKPoint second = toPixels(b, page());
    const double toFirst = distance(first, corner);
    const double toSecond = distance(corner, second);
    // A third of the shorter leg, at most 10 pixels: legs of 24 and 60 give 8. Legs of 12 or less
    // get no mark, which also keeps a length of zero out of the divisions below.
    const double side = std::min(10.0, std::min(toFirst, toSecond) / 3.0);
    if (!(side > 4.0))
        return;
    const double s1 = side / toFirst;
    const double s2 = side / toSecond;
    const SKPoint q1 = offset(corner, (first.x - corner.x) * s1, (first.y - corner.y) * s1);
    const SKPoint q2 = offset(corner, (second.x - corner.x) * s2, (second.y - corner.y) * s2);
    // Both points are equally far from the corner, so the mirrored one completes a rhombus, and a
    // square at a right angle: (8, 0) and (0, 8) around (0, 0) give (8, 8). Only the two sides
    // away from the corner are drawn.
    const SKPoint q3 = mirrorAcrossLine(corner, q1, q2);

    SKShapeConfig style = kit->config;
    style.fillColour = SKBuffer::makeZeroColour();
    drawPolylineWithStyle({toNormalized(q1, page()), toNormalized(q3, page()), toNormalized(q2, page())}, id, style);
}

void SKBaseShape::setBoundsFromCorners(const SKPoints &corners)
{
    origin = minCorner(corners);
    size = boundsSize(corners);
}

void SKBaseShape::setBoundsFromCornersRelative(SKPoints &corners)
{
    setOriginFromCorners(corners);
    // Measured after the shift, which moves all corners alike and so doesn't change the size.
    size = boundsSize(corners);
}

const SKSize &SKBaseShape::page() const
{
    return kit->contentSize;
}

void SKBaseShape::setOriginFromCorners(SKPoints &corners)
{
    origin = minCorner(corners);
    translatePoints(corners, -origin.x, -origin.y);
}

SKPoints SKBaseShape::closed(SKPoints corners)
{
    // Needs at least one corner. The list is a copy, so the caller's stays open.
    corners.push_back(corners.front());
    return corners;
}
