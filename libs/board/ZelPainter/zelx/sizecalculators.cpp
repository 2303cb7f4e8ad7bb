#include "zelx/sizecalculators.h"

#include "zelx/ubgeometryutils.h"

#include <QPolygonF>
#include <QTransform>

#include <algorithm>
#include <cmath>

namespace {

const double boxMinimum = 16.0;
const double lineMinimum = 4.0;
const double triangleMinimum = 10.0;
/** Below this a drag rectangle or a pointer distance gives no usable factor. */
const double flat = 0.1;

/** From the middle of the frame to a corner handle. */
QPointF outward(int handle)
{
    const bool left = handle == HandleTopLeft || handle == HandleBottomLeft;
    const bool top = handle == HandleTopLeft || handle == HandleTopRight;
    return QPointF(left ? -1 : 1, top ? -1 : 1);
}

QPointF oppositeCorner(const QRectF &rect, int handle)
{
    const QPointF out = outward(handle);
    return QPointF(out.x() < 0 ? rect.right() : rect.left(), out.y() < 0 ? rect.bottom() : rect.top());
}

bool isVertical(int edgeHandle)
{
    return edgeHandle == HandleTop || edgeHandle == HandleBottom;
}

/** Whether the handle lies on the left or top edge. */
bool isLeading(int edgeHandle)
{
    return edgeHandle == HandleTop || edgeHandle == HandleLeft;
}

QPointF handlePosition(const QRectF &rect, int handle, const QPointF &unknown)
{
    switch (handle) {
    case HandleTopLeft:
        return rect.topLeft();
    case HandleTop:
        return QPointF(rect.center().x(), rect.top());
    case HandleTopRight:
        return rect.topRight();
    case HandleRight:
        return QPointF(rect.right(), rect.center().y());
    case HandleBottomRight:
        return rect.bottomRight();
    case HandleBottom:
        return QPointF(rect.center().x(), rect.bottom());
    case HandleBottomLeft:
        return rect.bottomLeft();
    case HandleLeft:
        return QPointF(rect.left(), rect.center().y());
    default:
        return unknown;
    }
}

/** Turns two points about the middle between them. */
void turnPair(QPointF &a, QPointF &b, double degrees)
{
    const QPointF centre = (a + b) / 2;
    const QTransform turn = QTransform().rotate(degrees);
    a = centre + turn.map(a - centre);
    b = centre + turn.map(b - centre);
}

/** A size change: every point keeps its place in proportion to the fixed one. */
struct Stretch
{
    QPointF fixed;
    double x = 1;
    double y = 1;

    QPointF map(const QPointF &point) const
    {
        return QPointF(fixed.x() + (point.x() - fixed.x()) * x, fixed.y() + (point.y() - fixed.y()) * y);
    }
};

/** False when the pointer would make the rectangle smaller than the minimum or when no factor can be told. */
bool stretchByCorner(const QRectF &rect, int handle, QPointF pointer, double penOffset, double minimum, bool keepAspect,
                     Stretch &stretch)
{
    const QPointF out = outward(handle);
    const QPointF fixed = oppositeCorner(rect, handle);
    // How far the pointer is from the fixed corner on the dragged side.
    double reachX = (pointer.x() - fixed.x()) * out.x() - penOffset;
    double reachY = (pointer.y() - fixed.y()) * out.y() - penOffset;
    if (!UBGeometryUtils::isFinitePoint(pointer) || rect.width() <= flat || rect.height() <= flat ||
        std::abs(reachY) <= flat)
        return false;
    if (keepAspect) {
        const double aspect = rect.width() / rect.height();
        if (std::abs(reachX) / std::abs(reachY) >= aspect)
            reachY = reachX / aspect;
        else
            reachX = reachY * aspect;
    }
    if (reachX < minimum || reachY < minimum)
        return false;
    stretch = {fixed, reachX / rect.width(), reachY / rect.height()};
    return true;
}

/**
 * Which corner an edge handle moves: 1 to 4 as the corners are numbered. The coordinates are those along the axis of
 * the handle, growing away from it.
 */
int movingCorner(double c1, double c2, double c3, double c4)
{
    if (c1 > c4) {
        if (c4 > c2)
            return c4 > c3 ? 3 : 2;
        return c2 > c3 ? 3 : 4;
    }
    if (c3 > c2)
        return 2;
    return c1 > c3 ? 3 : 1;
}

/** Moves the corner at an edge by as much as the pointer has left the handle; the corner across stays. */
void moveEdge(const QPointF (&corners)[4], const QRectF &rect, const QPointF &handlePoint, int handle, QPointF pointer,
              QPointF &out1, QPointF &out2)
{
    const bool vertical = isVertical(handle);
    const double away = isLeading(handle) ? 1 : -1;
    const auto along = [vertical](const QPointF &point) { return vertical ? point.y() : point.x(); };

    const double opposite = isLeading(handle) ? along(rect.bottomRight()) : along(rect.topLeft());
    double position = along(pointer);
    if (away * position > away * opposite)
        position = opposite;
    const double move = UBGeometryUtils::isFinitePoint(pointer) ? position - along(handlePoint) : 0;

    const int moving = movingCorner(away * along(corners[0]), away * along(corners[1]), away * along(corners[2]),
                                    away * along(corners[3]));
    static const int across[] = {2, 1, 4, 3};
    out1 = corners[moving - 1] + (vertical ? QPointF(0, move) : QPointF(move, 0));
    out2 = corners[across[moving - 1] - 1];
}

/**
 * The pinch factor, raised until no side ends below the minimum. A side that was below it before takes no part, or a
 * thin item would grow out of all proportion.
 */
double limitedFactor(double factor, double width, double height, double minimum)
{
    if (!std::isfinite(factor))
        return 1;
    if (width < minimum && height < minimum)
        return std::max(1.0, factor);
    for (const double side : {width, height}) {
        if (side >= minimum)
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
    out1 = centre - half;
    out2 = centre + half;
}

} // namespace

void BoxSizeCalculator::start(QRectF &rect, double, int handle, QPointF p1, QPointF p2, double rotation, QPointF p3,
                              QPointF p4, bool rectFromCorners, QRectF shapeRect)
{
    m_rotation = std::fmod(rotation, 360.0);
    const double frameRight = rect.right();
    if (rectFromCorners) {
        const double angle = m_rotation < 0 ? m_rotation + 360 : m_rotation;
        // Which corner lies on which side depends on the quarter turn.
        if (angle < 90)
            rect.setCoords(p3.x(), p1.y(), p4.x(), p2.y());
        else if (angle < 180)
            rect.setCoords(p2.x(), p3.y(), p1.x(), p4.y());
        else if (angle < 270)
            rect.setCoords(p4.x(), p2.y(), p3.x(), p1.y());
        else
            rect.setCoords(p1.x(), p4.y(), p2.x(), p3.y());
    } else {
        // Without the one-unit stroke around the shape.
        rect = shapeRect.adjusted(0.5, 0.5, -0.5, -0.5);
    }
    m_penOffset = frameRight - rect.right();
    m_rect = rect;
    m_p1 = p1;
    m_p2 = p2;
    m_p3 = p3;
    m_p4 = p4;
    m_turned = true;
    m_handlePoint = handlePosition(rect, handle, m_handlePoint);
    rotatedPoints(m_lastP1, m_lastP2);
}

void BoxSizeCalculator::dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    Stretch stretch;
    if (stretchByCorner(m_rect, handle, pointer, m_penOffset, boxMinimum, keepAspect, stretch)) {
        m_lastP1 = stretch.map(m_p1);
        m_lastP2 = stretch.map(m_p2);
        turnPair(m_lastP1, m_lastP2, -m_rotation);
    }
    out1 = m_lastP1;
    out2 = m_lastP2;
}

void BoxSizeCalculator::dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const
{
    moveEdge({m_p1, m_p2, m_p3, m_p4}, m_rect, m_handlePoint, handle, pointer, out1, out2);
    turnPair(out1, out2, -m_rotation);
}

void BoxSizeCalculator::dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleTopLeft, pointer, out1, out2, keepAspect);
}

void BoxSizeCalculator::dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleTopRight, pointer, out1, out2, keepAspect);
}

void BoxSizeCalculator::dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleBottomRight, pointer, out1, out2, keepAspect);
}

void BoxSizeCalculator::dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleBottomLeft, pointer, out1, out2, keepAspect);
}

void BoxSizeCalculator::dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleTop, pointer, out1, out2);
}

void BoxSizeCalculator::dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleRight, pointer, out1, out2);
}

void BoxSizeCalculator::dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleBottom, pointer, out1, out2);
}

void BoxSizeCalculator::dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleLeft, pointer, out1, out2);
}

void BoxSizeCalculator::startScale(QPointF p1, QPointF p2, double rotation)
{
    m_p1 = p1;
    m_p2 = p2;
    m_rotation = rotation;
    m_turned = false;
}

void BoxSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    scaleBox(m_p1, m_p2, factor, out1, out2);
}

void BoxSizeCalculator::rotatedPoints(QPointF &out1, QPointF &out2) const
{
    out1 = m_p1;
    out2 = m_p2;
    if (m_turned)
        turnPair(out1, out2, -m_rotation);
}

void LineSizeCalculator::start(QRectF &rect, double penWidth, int, QPointF p1, QPointF p2, double rotation)
{
    m_penOffset = penWidth / 2;
    rect.adjust(m_penOffset, m_penOffset, -m_penOffset, -m_penOffset);
    m_rect = rect;
    m_p1 = p1;
    m_p2 = p2;
    m_rotation = rotation;
    m_turned = true;
    rotatedPoints(m_lastP1, m_lastP2);
}

void LineSizeCalculator::dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    Stretch stretch;
    if (stretchByCorner(m_rect, handle, pointer, m_penOffset, lineMinimum, keepAspect, stretch)) {
        m_lastP1 = stretch.map(m_p1);
        m_lastP2 = stretch.map(m_p2);
        turnPair(m_lastP1, m_lastP2, -m_rotation);
    }
    out1 = m_lastP1;
    out2 = m_lastP2;
}

void LineSizeCalculator::dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const
{
    const bool vertical = isVertical(handle);
    const double size = vertical ? m_rect.height() : m_rect.width();
    Stretch stretch;
    stretch.fixed = isLeading(handle) ? m_rect.bottomRight() : m_rect.topLeft();
    if (size > 0 && UBGeometryUtils::isFinitePoint(pointer)) {
        const QPointF offset = isLeading(handle) ? stretch.fixed - pointer : pointer - stretch.fixed;
        double reach = vertical ? offset.y() : offset.x();
        if (reach < lineMinimum)
            reach = std::min(size, lineMinimum);
        (vertical ? stretch.y : stretch.x) = reach / size;
    }
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
    turnPair(out1, out2, -m_rotation);
}

void LineSizeCalculator::dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleTopLeft, pointer, out1, out2, keepAspect);
}

void LineSizeCalculator::dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleTopRight, pointer, out1, out2, keepAspect);
}

void LineSizeCalculator::dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleBottomRight, pointer, out1, out2, keepAspect);
}

void LineSizeCalculator::dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool keepAspect)
{
    dragCorner(HandleBottomLeft, pointer, out1, out2, keepAspect);
}

void LineSizeCalculator::dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleTop, pointer, out1, out2);
}

void LineSizeCalculator::dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleRight, pointer, out1, out2);
}

void LineSizeCalculator::dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleBottom, pointer, out1, out2);
}

void LineSizeCalculator::dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleLeft, pointer, out1, out2);
}

void LineSizeCalculator::startScale(QPointF p1, QPointF p2, double rotation)
{
    m_p1 = p1;
    m_p2 = p2;
    m_rotation = rotation;
    m_turned = false;
}

void LineSizeCalculator::scale(double factor, QPointF &out1, QPointF &out2) const
{
    const double k = limitedFactor(factor, std::abs(m_p1.x() - m_p2.x()), std::abs(m_p1.y() - m_p2.y()), lineMinimum);
    const Stretch stretch{(m_p1 + m_p2) / 2, k, k};
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
}

void LineSizeCalculator::rotatedPoints(QPointF &out1, QPointF &out2) const
{
    out1 = m_p1;
    out2 = m_p2;
    if (m_turned)
        turnPair(out1, out2, -m_rotation);
}

void TriangleSizeCalculator::start(QRectF &rect, double penWidth, int, const QVector<QPointF> &vertices, double)
{
    m_penOffset = penWidth / 2;
    rect.adjust(m_penOffset, m_penOffset, -m_penOffset, -m_penOffset);
    m_rect = rect;
    m_vertices = vertices;
    m_lastPoints = vertices;
}

void TriangleSizeCalculator::dragCorner(int handle, QPointF pointer, QVector<QPointF> &out)
{
    Stretch stretch;
    if (stretchByCorner(m_rect, handle, pointer, m_penOffset, triangleMinimum, true, stretch)) {
        m_lastPoints = m_vertices;
        for (QPointF &vertex : m_lastPoints)
            vertex = stretch.map(vertex);
    }
    out += m_lastPoints;
}

void TriangleSizeCalculator::dragTopLeft(QPointF pointer, QVector<QPointF> &out)
{
    dragCorner(HandleTopLeft, pointer, out);
}

void TriangleSizeCalculator::dragTopRight(QPointF pointer, QVector<QPointF> &out)
{
    dragCorner(HandleTopRight, pointer, out);
}

void TriangleSizeCalculator::dragBottomRight(QPointF pointer, QVector<QPointF> &out)
{
    dragCorner(HandleBottomRight, pointer, out);
}

void TriangleSizeCalculator::dragBottomLeft(QPointF pointer, QVector<QPointF> &out)
{
    dragCorner(HandleBottomLeft, pointer, out);
}

void TriangleSizeCalculator::startScale(const QVector<QPointF> &vertices, double)
{
    m_vertices = vertices;
}

void TriangleSizeCalculator::scale(double factor, QVector<QPointF> &out) const
{
    const QRectF bounds = QPolygonF(m_vertices).boundingRect();
    const double k = limitedFactor(factor, bounds.width(), bounds.height(), triangleMinimum);
    const Stretch stretch{bounds.center(), k, k};
    out.clear();
    for (const QPointF &vertex : m_vertices)
        out.append(stretch.map(vertex));
}

void TriangleSizeCalculator::rotatedPoints(QVector<QPointF> &out) const
{
    out += m_vertices;
}

void TaskGoodSizeCalculator::start(QRectF rect, int handle, QPointF p1, QPointF p2, double, QPointF p3, QPointF p4)
{
    m_rect = rect;
    m_p1 = p1;
    m_p2 = p2;
    m_p3 = p3;
    m_p4 = p4;
    m_handlePoint = handlePosition(rect, handle, m_handlePoint);
}

void TaskGoodSizeCalculator::dragCorner(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const
{
    const QPointF out = outward(handle);
    const QPointF fixed = oppositeCorner(m_rect, handle);
    Stretch stretch{fixed};
    if (UBGeometryUtils::isFinitePoint(pointer) && m_rect.width() > 0 && m_rect.height() > 0) {
        stretch.x = std::max(boxMinimum, (pointer.x() - fixed.x()) * out.x()) / m_rect.width();
        stretch.y = std::max(boxMinimum, (pointer.y() - fixed.y()) * out.y()) / m_rect.height();
    }
    out1 = stretch.map(m_p1);
    out2 = stretch.map(m_p2);
}

void TaskGoodSizeCalculator::dragEdge(int handle, QPointF pointer, QPointF &out1, QPointF &out2) const
{
    moveEdge({m_p1, m_p2, m_p3, m_p4}, m_rect, m_handlePoint, handle, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragTopLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool) const
{
    dragCorner(HandleTopLeft, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragTopRight(QPointF pointer, QPointF &out1, QPointF &out2, bool) const
{
    dragCorner(HandleTopRight, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragBottomRight(QPointF pointer, QPointF &out1, QPointF &out2, bool) const
{
    dragCorner(HandleBottomRight, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragBottomLeft(QPointF pointer, QPointF &out1, QPointF &out2, bool) const
{
    dragCorner(HandleBottomLeft, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragTop(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleTop, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragRight(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleRight, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragBottom(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleBottom, pointer, out1, out2);
}

void TaskGoodSizeCalculator::dragLeft(QPointF pointer, QPointF &out1, QPointF &out2) const
{
    dragEdge(HandleLeft, pointer, out1, out2);
}

void TaskGoodSizeCalculator::startScale(QPointF p1, QPointF p2, double)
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
    out1 = m_p1;
    out2 = m_p2;
}
