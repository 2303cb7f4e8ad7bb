/*
 * Answers the pointer on a set square: what a press hits, resizing by a pull, and strokes along
 * the three edges. startAlongEdge() has to come first in a stroke, because it picks the edge and
 * keeps it in the flags; pointAlongEdge() and lengthAlongEdge() then project positions onto that
 * edge, however far the pointer strays from it.
 */
#include "RulerGaugeTool/triangletoolitem.h"

#include <QGraphicsSceneMouseEvent>
#include <QtMath>

#include <cmath>

namespace {

double dot(QPointF a, QPointF b)
{
    return QPointF::dotProduct(a, b);
}

QPointF direction(const QLineF &line)
{
    return line.unitVector().p2() - line.p1();
}

} // namespace

bool TriangleToolItem::isBody(QPointF pos) const
{
    return outline().containsPoint(pos, Qt::OddEvenFill);
}

/** A pull to the right or upwards makes the tool larger. Beyond its limits nothing happens. */
void TriangleToolItem::resizeWith(const QGraphicsSceneMouseEvent *event)
{
    const QPointF pull = event->pos() - event->lastPos();
    const double way = std::hypot(pull.x(), pull.y());
    // A pull of (3, -4) gives a way of 5 and a sense of 7, so the step is 5. Equal amounts to the
    // right and down cancel out, and the event is dropped.
    const double sense = pull.x() - pull.y();
    if (qFuzzyIsNull(sense))
        return;
    const double step = sense > 0 ? way : -way;
    const QSizeF size = rect().size();
    // A purely vertical pull is converted to a width: on a tool of 600 by 400, 10 upwards add 15.
    const double width = size.width() + (qFuzzyIsNull(pull.x()) ? step * size.width() / size.height() : step);
    if (width > m_maxWidth || width < m_minWidth)
        return;
    const double margins = 2 * m_buttonStripHeight;
    const double height = (width - margins) * std::tan(qDegreesToRadians(hypotenuseAngle())) + margins;
    setSize({width, height});
    // In an item that grows from 400 to 410 the corner lies 10 lower, so the item moves up by 10.
    // This holds at any rotation, as the tool turns about that corner.
    moveBy(0, size.height() - height); // the right angle stays where it is
}

// Lines along the edges

QRectF TriangleToolItem::bottomBand() const
{
    // The band reaches as far inside the edge as outside, and one millimetre past both corners.
    const QRectF box = triangleRect();
    return {box.left() - m_pixelsPerMm, rect().bottom() - 2 * m_buttonStripHeight, box.width() + 2 * m_pixelsPerMm,
            2.0 * m_buttonStripHeight};
}

QRectF TriangleToolItem::leftBand() const
{
    const QRectF box = triangleRect();
    return {0, box.top() - m_pixelsPerMm, 2.0 * m_buttonStripHeight, box.height() + 2 * m_pixelsPerMm};
}

QPolygonF TriangleToolItem::hypotenuseBand() const
{
    const QLineF edge = hypotenuse();
    const QPointF along = direction(edge);
    // Inwards this band is only as wide as the bevel, unlike the other two.
    const QPointF inwards = QPointF(-along.y(), along.x()) * m_gradientHeight;
    const QPointF outwards = QPointF(along.y(), -along.x()) * m_buttonStripHeight;
    const QPointF first = edge.p1() - along * m_pixelsPerMm;
    const QPointF last = edge.p2() + along * m_pixelsPerMm;
    return QVector<QPointF>{first + inwards, last + inwards, last + outwards, first + outwards};
}

bool TriangleToolItem::isAtEdge(QPointF pos) const
{
    return bottomBand().contains(pos) || leftBand().contains(pos) ||
           hypotenuseBand().containsPoint(pos, Qt::OddEvenFill);
}

/** Near a corner the line that halves its angle decides between the two edges. */
void TriangleToolItem::chooseEdge(QPointF pos)
{
    m_drawOnBottom = bottomBand().contains(pos);
    m_drawOnLeft = leftBand().contains(pos);
    m_drawOnHypotenuse = hypotenuseBand().containsPoint(pos, Qt::OddEvenFill);
    const QRectF box = triangleRect();
    const double angle = hypotenuseAngle();
    const auto isAbove = [pos](QPointF corner, double slope) {
        return corner.y() + (pos.x() - corner.x()) * slope >= pos.y();
    };
    const auto decide = [](bool first, bool &one, bool &other) { (first ? other : one) = false; };
    if (m_drawOnHypotenuse && m_drawOnLeft) {
        // With 30 degrees at C, the angle at B is 60 and its dividing line falls by 1 / tan 30 =
        // 1.73 per step to the right; the hypotenuse lies above it. At C the slope is tan 15 =
        // 0.27.
        const double slope = 1 / std::tan(qDegreesToRadians((90 - angle) / 2));
        decide(isAbove(box.topLeft(), slope), m_drawOnHypotenuse, m_drawOnLeft);
    } else if (m_drawOnHypotenuse && m_drawOnBottom) {
        const double slope = std::tan(qDegreesToRadians(angle / 2));
        decide(isAbove(box.bottomRight(), slope), m_drawOnHypotenuse, m_drawOnBottom);
    } else if (m_drawOnLeft && m_drawOnBottom) {
        decide(isAbove(box.bottomLeft(), -1), m_drawOnLeft, m_drawOnBottom);
    }
}

QPointF TriangleToolItem::startAlongEdge(QPointF pos)
{
    chooseEdge(pos);
    const QRectF box = triangleRect();
    if (m_drawOnHypotenuse) {
        const QLineF edge = hypotenuse();
        const double distance = dot(pos - edge.p1(), direction(edge));
        // Only the start is held between the corners; later points may run on past them.
        return pointAlongEdge(edge.pointAt(qBound(0.0, distance / edge.length(), 1.0)));
    }
    return pointAlongEdge({qBound(box.left(), pos.x(), box.right()), qBound(box.top(), pos.y(), box.bottom())});
}

QPointF TriangleToolItem::pointAlongEdge(QPointF pos) const
{
    const QRectF box = triangleRect();
    if (m_drawOnBottom)
        return {pos.x(), box.bottom() + penOffset()};
    if (m_drawOnLeft)
        return {box.left() - penOffset(), pos.y()};
    const QLineF edge = hypotenuse();
    const QPointF along = direction(edge);
    const QPointF outwards(along.y(), -along.x());
    return edge.p1() + along * dot(pos - edge.p1(), along) + outwards * penOffset();
}

double TriangleToolItem::lengthAlongEdge(QPointF pos) const
{
    // Both points get the same pen offset, so only the way along the edge counts: on the bottom
    // edge, from x 100 to x 130 is 30, whatever y does.
    return QLineF(pointAlongEdge(m_pressPos), pointAlongEdge(pos)).length();
}
