/*
 * Works out where the points of an item go while a handle of its frame is dragged or the item is
 * pinched. start or startScale stores the geometry at the beginning of the gesture, and each drag
 * or scale works from that and not from the previous result, so errors don't add up. Corner drags
 * of boxes, lines, triangles and pixmaps go through stretchByCorner; when it refuses, the last
 * accepted points are given again and the item stands still. Where a rotation is stored, points
 * are stretched or moved as they came in and turned back by it about their own middle afterwards.
 */
#include "zelx/sizecalculators.h"

#include "zelx/ubgeometryutils.h"

#include <QPolygonF>
#include <QTransform>

#include <algorithm>
#include <cmath>

namespace {

// The sides at which dragging a corner or pinching stops, in the units of the points.
const double boxMinimum = 16.0;
const double lineMinimum = 4.0;
const double triangleMinimum = 10.0;
/** Below this a drag rectangle or a pointer distance gives no usable factor. */
const double flat = 0.1;

bool isCorner(int handle)
{
    return handle == HandleTopLeft || handle == HandleTopRight || handle == HandleBottomRight ||
           handle == HandleBottomLeft;
}

/** From the middle of the frame to a corner handle. */
QPointF outward(int handle)
{
    const bool left = handle == HandleTopLeft || handle == HandleBottomLeft;
    const bool top = handle == HandleTopLeft || handle == HandleTopRight;
    // y grows downwards, so the top right corner gives (1, -1).
    return QPointF(left ? -1 : 1, top ? -1 : 1);
}

QPointF oppositeCorner(const QRectF &rect, int handle)
{
    // For the top left handle both signs are negative, which picks the bottom right corner.
    const QPointF out = outward(handle);
    return QPointF(out.x() < 0 ? rect.right() : rect.left(), out.y() < 0 ? rect.bottom() : rect.top());
}

bool isVertical(int edgeHandle)
{
    // These handles change the height, the other two the width.
    return edgeHandle == HandleTop || edgeHandle == HandleBottom;
}

/** Whether the handle lies on the left or top edge. */
bool isLeading(int edgeHandle)
{
    // Works by exclusion and so is meant for edge handles; a corner would count as leading.
    return edgeHandle != HandleRight && edgeHandle != HandleBottom;
}

/** The middle of the edge, or the corner. */
QPointF handlePosition(const QRectF &rect, int handle)
{
    if (isCorner(handle)) {
        const QPointF out = outward(handle);
        // In a rectangle of 100 x 50 the top right handle is at the centre plus (50, -25).
        return rect.center() + QPointF(out.x() * rect.width(), out.y() * rect.height()) / 2;
    }
    if (isVertical(handle))
        return QPointF(rect.center().x(), isLeading(handle) ? rect.top() : rect.bottom());
    return QPointF(isLeading(handle) ? rect.left() : rect.right(), rect.center().y());
}

/** A size change: every point keeps its place in proportion to the fixed one. */
struct Stretch
{
    QPointF fixed;
    double x = 1;
    double y = 1;

    QPointF map(const QPointF &point) const
    {
        // With the fixed point at 10 and a factor of 2, 15 goes to 20 and 10 stays. A factor of 1
        // leaves the axis as it is.
        return QPointF(fixed.x() + (point.x() - fixed.x()) * x, fixed.y() + (point.y() - fixed.y()) * y);
    }

    QVector<QPointF> map(QVector<QPointF> points) const
    {
        for (QPointF &point : points)
            point = map(point);
        return points;
    }
};

QSizeF square(double side)
{
    return QSizeF(side, side);
}

/** False when the pointer would make the rectangle smaller than the minimum or when no factor can be told. */
bool stretchByCorner(const QRectF &rect, int handle, QPointF pointer, double penOffset, QSizeF minimum, bool keepAspect,
                     Stretch &stretch)
{
    const QPointF out = outward(handle);
    const QPointF fixed = oppositeCorner(rect, handle);
    // How far the pointer is from the fixed corner on the dragged side.
    double reachX = (pointer.x() - fixed.x()) * out.x() - penOffset;
    // The sign makes the reach positive for each corner on its own side, and negative once the
    // pointer has passed the fixed corner. The pen offset leads from the frame, where the handle
    // is, back to the rectangle.
    double reachY = (pointer.y() - fixed.y()) * out.y() - penOffset;
    // Both sides and the vertical reach are divisors below, so none of them may be near 0.
    if (!UBGeometryUtils::isFinitePoint(pointer) || rect.width() <= flat || rect.height() <= flat ||
        std::abs(reachY) <= flat)
        return false;
    if (keepAspect) {
        const double aspect = rect.width() / rect.height();
        // The axis that the pointer has stretched more leads. For 200 x 100 and a reach of 300 by
        // 100, the ratio 3 is above the aspect 2, so the height becomes 150 and both factors are
        // 1.5.
        if (std::abs(reachX) / std::abs(reachY) >= aspect)
            reachY = reachX / aspect;
        else
            reachX = reachY * aspect;
    }
    // Tested after the aspect was applied, as that may have changed either side. With minimums of
    // 0 or more it also refuses a pointer beyond the fixed corner, so nothing is mirrored.
    if (reachX < minimum.width() || reachY < minimum.height())
        return false;
    stretch = {fixed, reachX / rect.width(), reachY / rect.height()};
    return true;
}

/** The pointer sets how far the edge is from the one across, no less than the minimum or a size that is smaller still.
 */
Stretch stretchByEdge(const QRectF &rect, int handle, QPointF pointer, double minimum)
{
    const bool vertical = isVertical(handle);
    const double size = vertical ? rect.height() : rect.width();
    Stretch stretch;
    // Either corner on the edge across would do: the factor along that edge stays 1, so just one
    // coordinate of the fixed point matters.
    stretch.fixed = isLeading(handle) ? rect.bottomRight() : rect.topLeft();
    // A line without extent in this direction can't be stretched by a factor and stays as it is.
    if (size > 0 && UBGeometryUtils::isFinitePoint(pointer)) {
        const QPointF offset = isLeading(handle) ? stretch.fixed - pointer : pointer - stretch.fixed;
        double reach = vertical ? offset.y() : offset.x();
        if (reach < minimum)
            reach = std::min(size, minimum);
        (vertical ? stretch.y : stretch.x) = reach / size;
    }
    return stretch;
}

/** Moves the corner at an edge by as much as the pointer has left the handle; the corner across stays. */
void moveEdge(const QPointF (&corners)[4], const QRectF &rect, const QPointF &handlePoint, int handle, QPointF pointer,
              QPointF &out1, QPointF &out2)
{
    const bool vertical = isVertical(handle);
    // With this sign, values grow from the dragged edge towards the one across, so the same
    // comparisons serve both directions.
    const double away = isLeading(handle) ? 1 : -1;
    const auto along = [vertical](const QPointF &point) { return vertical ? point.y() : point.x(); };

    const double opposite = isLeading(handle) ? along(rect.bottomRight()) : along(rect.topLeft());
    double position = along(pointer);
    // The edge stops at the one across. The box may become flat but doesn't turn over.
    if (away * position > away * opposite)
        position = opposite;
    // Measured from where the handle was at the start. A pointer that isn't finite moves nothing.
    const double move = UBGeometryUtils::isFinitePoint(pointer) ? position - along(handlePoint) : 0;

    // In an unturned box two corners lie at the edge. Either will do; the first in this order moves.
    static const int order[] = {0, 3, 2, 1};
    // Corners 0 and 1 lie across from each other, and so do 2 and 3.
    static const int across[] = {1, 0, 3, 2};
    // Finds the corner that lies farthest out on the dragged side, which in a turned box is the
    // one at the edge.
    const int moving = *std::min_element(std::begin(order), std::end(order), [&](int a, int b) {
        return away * along(corners[a]) < away * along(corners[b]);
    });
    // The pair that comes out may be the third and fourth corner instead of the first two; either
    // diagonal describes the box.
    out1 = corners[moving] + (vertical ? QPointF(0, move) : QPointF(move, 0));
    out2 = corners[across[moving]];
}

/**
 * The pinch factor, raised until no side ends below the minimum. A side that was below it before takes no part, or a
 * thin item would grow out of all proportion.
 */
double limitedFactor(double factor, double width, double height, double minimum)
{
    if (!std::isfinite(factor))
        return 1;
    const double below = minimum - 0.01; // records round what the last pinch has left
    // When both sides are too small already, the item may grow but not shrink.
    if (width < below && height < below)
        return std::max(1.0, factor);
    // With a minimum of 16 and a factor of 0.5, a box of 100 x 20 gets 16 / 20 = 0.8 and ends at
    // 80 x 16. One of 100 x 2 keeps 0.5, since its short side takes no part.
    for (const double side : {width, height}) {
        if (side >= below)
            factor = std::max(factor, minimum / side);
    }
    return factor;
}

/** Scales the box that two corners span about its centre. */
void scaleBox(const QPointF &p1, const QPointF &p2, double factor, QPointF &out1, QPointF &out2)
{
    const QPointF centre = (p1 + p2) / 2;
    const double width = std::abs(p1.x() - p2.x());
    const double height = std::abs(p1.y() - p2.y());
    const QPointF half = QPointF(width, height) * limitedFactor(factor, width, height, boxMinimum) / 2;
    // Whichever corners came in, the top left one comes out first and the bottom right one second.
    out1 = centre - half;
    out2 = centre + half;
}

} // namespace

void turnPair(QPointF &a, QPointF &b, double degrees)
{
    // Turning about the middle leaves the middle in place: (0, 0) and (2, 0) turned by 90 degrees
    // become (1, -1) and (1, 1).
    const QPointF centre = (a + b) / 2;
    const QTransform turn = QTransform().rotate(degrees);
    a = centre + turn.map(a - centre);
    b = centre + turn.map(b - centre);
}

void TurnedPairCalculator::start(int handle, QPointF p1, QPointF p2, double rotation)
{
    m_handle = handle;
    m_p1 = p1;
    m_p2 = p2;
    m_rotation = rotation;
    // The answer for as long as no drag has been accepted.
    rotatedPoints(m_lastP1, m_lastP2);
}

void TurnedPairCalculator::dragCorner(QPointF pointer, double minimum, bool keepAspect, QPointF &out1, QPointF &out2)
{
    Stretch stretch;
    if (stretchByCorner(m_rect, m_handle, pointer, m_penOffset, square(minimum), keepAspect, stretch)) {
        m_lastP1 = stretch.map(m_p1);
        m_lastP2 = stretch.map(m_p2);
        // The stretch follows the axes of the frame, so the points are turned back after it, about
        // their new middle.
        turnPair(m_lastP1, m_lastP2, -m_rotation);
    }
    out1 = m_lastP1;
    out2 = m_lastP2;
}

void TurnedPairCalculator::startScale(QPointF p1, QPointF p2)
{
    m_p1 = p1;
    m_p2 = p2;
    // Clears what an earlier drag has left, so that rotatedPoints gives the points of a pinch back
    // unturned.
    m_rotation = 0;
}

void TurnedPairCalculator::rotatedPoints(QPointF &out1, QPointF &out2) const
{
    // Works on copies, because later drags still need the points as they came in.
    out1 = m_p1;
    out2 = m_p2;
    turnPair(out1, out2, -m_rotation);
}

void BoxSizeCalculator::start(const QRectF &frame, int handle, QPointF p1, QPointF p2, double rotation, QPointF p3,
                              QPointF p4, const QRectF &outline)
{
    m_rect = outline;
    // Without a usable outline the rectangle around the four corners takes its place.
    if (outline.isEmpty()) {
        const auto [left, right] = std::minmax({p1.x(), p2.x(), p3.x(), p4.x()});
        const auto [top, bottom] = std::minmax({p1.y(), p2.y(), p3.y(), p4.y()});
        m_rect.setCoords(left, top, right, bottom);
    }
    // Read off at the right edge and used for all sides: a frame that ends at 103 around an
    // outline that ends at 100 gives 3.
    m_penOffset = frame.right() - m_rect.right();
    m_handlePoint = handlePosition(m_rect, handle);
    m_p3 = p3;
    m_p4 = p4;
    TurnedPairCalculator::start(handle, p1, p2, rotation);
}

void BoxSizeCalculator::drag(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    if (isCorner(m_handle)) {
        dragCorner(pointer, boxMinimum, keepAspect, out1, out2);
        return;
    }
    moveEdge({m_p1, m_p2, m_p3, m_p4}, m_rect, m_handlePoint, m_handle, pointer, out1, out2);
    // moveEdge has worked on the corners as they lie turned, so its result still has to be turned
    // back.
    turnPair(out1, out2, -m_rotation);
}

void BoxSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    scaleBox(m_p1, m_p2, factor, out1, out2);
}

void LineSizeCalculator::start(const QRectF &frame, double penWidth, int handle, QPointF p1, QPointF p2,
                               double rotation)
{
    // Half the pen lies outside the points on each side. Taking it off the frame leaves the
    // rectangle that the points span.
    m_penOffset = penWidth / 2;
    m_rect = frame.adjusted(m_penOffset, m_penOffset, -m_penOffset, -m_penOffset);
    TurnedPairCalculator::start(handle, p1, p2, rotation);
}

void LineSizeCalculator::drag(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    if (isCorner(m_handle)) {
        dragCorner(pointer, lineMinimum, keepAspect, out1, out2);
        return;
    }
    // An edge drag isn't refused but limited, so it needs no last points.
    const Stretch stretch = stretchByEdge(m_rect, m_handle, pointer, lineMinimum);
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
    turnPair(out1, out2, -m_rotation);
}

void LineSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    const QPointF size = m_p1 - m_p2;
    // A level line has no height, and that side takes no part in the limit. With a length of 100
    // and a factor of 0.01 it gets 4 / 100 and ends 4 long.
    const double k = limitedFactor(factor, std::abs(size.x()), std::abs(size.y()), lineMinimum);
    const Stretch stretch{(m_p1 + m_p2) / 2, k, k};
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
}

void TriangleSizeCalculator::start(const QRectF &frame, double penWidth, int handle, const QVector<QPointF> &vertices)
{
    m_penOffset = penWidth / 2;
    m_rect = frame.adjusted(m_penOffset, m_penOffset, -m_penOffset, -m_penOffset);
    m_handle = handle;
    m_vertices = vertices;
    m_lastPoints = vertices;
}

QVector<QPointF> TriangleSizeCalculator::drag(QPointF pointer)
{
    // Edge handles don't change a triangle.
    if (!isCorner(m_handle))
        return m_vertices;
    Stretch stretch;
    // The aspect is kept, so the triangle changes its size but not its shape.
    if (stretchByCorner(m_rect, m_handle, pointer, m_penOffset, square(triangleMinimum), true, stretch))
        m_lastPoints = stretch.map(m_vertices);
    return m_lastPoints;
}

void TriangleSizeCalculator::startScale(const QVector<QPointF> &vertices)
{
    m_vertices = vertices;
}

QVector<QPointF> TriangleSizeCalculator::scale(double factor) const
{
    const QRectF bounds = QPolygonF(m_vertices).boundingRect();
    const double k = limitedFactor(factor, bounds.width(), bounds.height(), triangleMinimum);
    // Grows about the centre of the bounding rectangle, which in general isn't the centroid of the
    // triangle.
    return Stretch{bounds.center(), k, k}.map(m_vertices);
}

void PixmapSizeCalculator::start(const QRectF &frame, int handle, QPointF p1, QPointF p2, QSizeF smallest)
{
    m_rect = frame;
    m_handle = handle;
    m_smallest = smallest;
    m_p1 = m_lastP1 = p1;
    m_p2 = m_lastP2 = p2;
}

void PixmapSizeCalculator::drag(QPointF pointer, QPointF &out1, QPointF &out2)
{
    Stretch stretch;
    // The frame is used without a pen offset. An edge handle has the same effect as a refused
    // drag: the last points come out again.
    if (isCorner(m_handle) && stretchByCorner(m_rect, m_handle, pointer, 0, m_smallest, true, stretch)) {
        m_lastP1 = stretch.map(m_p1);
        m_lastP2 = stretch.map(m_p2);
    }
    out1 = m_lastP1;
    out2 = m_lastP2;
}

void PixmapSizeCalculator::startScale(double width, QPointF p1, QPointF p2, double smallestWidth)
{
    m_width = width;
    // The pinch has one factor for both sides, so the width is enough as a limit. This replaces
    // the limit of a drag, and start has to set it again before the next one.
    m_smallest = QSizeF(smallestWidth, 0);
    m_p1 = p1;
    m_p2 = p2;
}

void PixmapSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    const bool isUsable = m_width > 0 && std::isfinite(factor * m_width);
    // A width of 200 that may not go below 50 raises a factor of 0.1 to 0.25. Without a usable
    // width the size stays.
    const double k = isUsable ? std::max(factor, m_smallest.width() / m_width) : 1;
    const Stretch stretch{(m_p1 + m_p2) / 2, k, k};
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
}

void PixmapSizeCalculator::rotatedPoints(QPointF &out1, QPointF &out2) const
{
    out1 = m_p1;
    out2 = m_p2;
}

void TaskGoodSizeCalculator::start(const QRectF &frame, int handle, QPointF p1, QPointF p2, QPointF p3, QPointF p4)
{
    m_rect = frame;
    m_handle = handle;
    // The edge handles measure their movement from here.
    m_handlePoint = handlePosition(frame, handle);
    m_p1 = p1;
    m_p2 = p2;
    m_p3 = p3;
    m_p4 = p4;
}

void TaskGoodSizeCalculator::drag(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    if (!isCorner(m_handle)) {
        moveEdge({m_p1, m_p2, m_p3, m_p4}, m_rect, m_handlePoint, m_handle, pointer, out1, out2);
        return;
    }
    const QPointF out = outward(m_handle);
    Stretch stretch{oppositeCorner(m_rect, m_handle)};
    // Otherwise both factors stay 1 and the points come out as they were.
    if (UBGeometryUtils::isFinitePoint(pointer) && m_rect.width() > 0 && m_rect.height() > 0) {
        const QPointF offset = pointer - stretch.fixed;
        // Each side is limited on its own and the drag is not refused, so one side can follow the
        // pointer while the other rests at its minimum. With a width of 100 and the pointer 5 from
        // the fixed corner the factor is 16 / 100; beyond that corner it is the same.
        stretch.x = std::max(boxMinimum, offset.x() * out.x()) / m_rect.width();
        stretch.y = std::max(boxMinimum, offset.y() * out.y()) / m_rect.height();
    }
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
}

void TaskGoodSizeCalculator::startScale(QPointF p1, QPointF p2)
{
    m_p1 = p1;
    m_p2 = p2;
}

void TaskGoodSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    scaleBox(m_p1, m_p2, factor, out1, out2);
}

void TaskGoodSizeCalculator::rotatedPoints(QPointF &out1, QPointF &out2) const
{
    // No rotation is stored here, so there is nothing to turn back.
    out1 = m_p1;
    out2 = m_p2;
}
