/*
 * Draws a straight line from an anchor to a moving end and keeps it as an item placed at the
 * middle between them. Input runs through drawPt, drawingPt and drawEnd in that order, and clone
 * and takeEnds replay the same steps instead of setting the fields. Each step announces the change
 * before the geometry moves and repaints after it, because the painted caps may reach beyond the
 * bounds that Qt knows.
 */
#include "zelx/zelxsimpleline.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"

#include <QPainter>

#include <cmath>

/** A line needs two different ends. */
static const double shortestLine = 0.1;

ZelXSimpleLine::ZelXSimpleLine(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsLineItem(parent)
{
    m_type = ShapeLine;
    initPenDrawnItem(this);
}

ZelXSimpleLine::~ZelXSimpleLine() = default;

void ZelXSimpleLine::drawPt(QPointF point, bool, bool)
{
    m_drawFinished = false;
    if (!isUsablePoint(point))
        return;
    announceGeometryChange();
    m_anchorPoint = point;
    updateBoundingRect(point);
    // The end starts slightly off the anchor, so that a mere click still has two different ends.
    moveEndTo(point + QPointF(0.1, 0.1));
}

void ZelXSimpleLine::drawingPt(QPointF point)
{
    m_drawFinished = false;
    if (!isUsablePoint(point))
        return;
    announceGeometryChange();
    updateBoundingRect(point);
    moveEndTo(point);
}

// Expects announceGeometryChange to have run, while the old geometry still held.
void ZelXSimpleLine::moveEndTo(QPointF point)
{
    const QPointF centre = (point + m_anchorPoint) / 2;
    m_width = std::abs(m_anchorPoint.x() - point.x());
    m_height = std::abs(m_anchorPoint.y() - point.y());
    m_centreX = centre.x();
    m_centreY = centre.y();
    m_originX = m_centreX - m_width / 2;
    m_originY = m_centreY - m_height / 2;

    QGraphicsLineItem::setPos(centre);
    // The middle lies equally far from both ends, so centre minus anchor is the moving end in item
    // coordinates. With the anchor at (0, 0) and the point at (10, 4) the centre is (5, 2), the
    // end (5, 2) and the start (-5, -2).
    m_endPoint = centre - m_anchorPoint;
    m_startPoint = centre - point;
    setLine(QLineF(m_endPoint, m_startPoint));
    repaintWithCaps();
}

void ZelXSimpleLine::takeEnds(QPointF end, QPointF start)
{
    // The start goes first because drawPt makes its point the anchor.
    drawPt(start, false, true);
    drawingPt(end);
    drawEnd();
}

void ZelXSimpleLine::repaintWithCaps()
{
    const double grow = m_penWidth;
    // An item that is not on a scene has nothing to repaint.
    if (scene())
        scene()->update(sceneBoundingRect().adjusted(-grow, -grow, grow, grow));
}

void ZelXSimpleLine::announceGeometryChange()
{
    repaintWithCaps();
    prepareGeometryChange();
}

QVariant ZelXSimpleLine::itemChange(GraphicsItemChange change, const QVariant &value)
{
    // The first notice comes while scene() is still the old scene, the second when it is the new
    // one, so the caps are cleared from one and painted on the other.
    if (change == ItemSceneChange || change == ItemSceneHasChanged)
        repaintWithCaps();
    return QGraphicsLineItem::itemChange(change, value);
}

void ZelXSimpleLine::drawEnd()
{
    m_drawFinished = true;
    updateGeometry();
}

QVector<ZelXTabletPoint> ZelXSimpleLine::getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers)
{
    if (modifiers & Qt::ShiftModifier)
        return {ZelXTabletPoint(snapPoint(point.pos()))};
    return {point};
}

ZelXTabletPoint ZelXSimpleLine::straightened(const ZelXTabletPoint &point) const
{
    const QPointF offset = point.pos() - m_anchorPoint;
    // One offset of 0.1 is enough. Otherwise only x is moved: with the anchor at (10, 10), the
    // point (10.05, 10.02) becomes (10.1, 10.02).
    if (std::abs(offset.x()) >= shortestLine || std::abs(offset.y()) >= shortestLine)
        return point;
    ZelXTabletPoint moved = point;
    moved.setX(m_anchorPoint.x() + shortestLine);
    return moved;
}

QPointF ZelXSimpleLine::snapPoint(QPointF point) const
{
    // Other boards snap with the same digits.
    const double eighthTurn = 0.78539815;
    const QPointF offset = point - m_anchorPoint;
    // Such a point is already level or upright. Returning here also keeps 0 / 0 out of the
    // division by the slope below.
    if (offset.x() == 0 || offset.y() == 0)
        return point;

    const double eighths = std::round(std::atan2(offset.y(), offset.x()) / eighthTurn);
    // A quarter turn has no usable tangent, so the upright line is built directly.
    if (std::abs(eighths) == 2)
        return QPointF(m_anchorPoint.x(), point.y());
    const double slope = std::tan(eighths * eighthTurn);
    // The result stays within the pointer's offset. For (10, 7) the slope is about 1, x becomes 7,
    // and y would be 10 but is held to 7. For (10, 3) the slope is 0, x is infinite and is held to
    // 10, and y is 0.
    double x = offset.y() / slope;
    double y = offset.x() * slope;
    if (std::abs(x) > std::abs(offset.x()))
        x = offset.x();
    if (std::abs(y) > std::abs(offset.y()))
        y = offset.y();
    return m_anchorPoint + QPointF(x, y);
}

void ZelXSimpleLine::updateGeometry()
{
    // Once for the area the line leaves and once, after placeItem, for the one it takes.
    repaintWithCaps();
    placeItem(this);
    repaintWithCaps();
}

void ZelXSimpleLine::updatePen()
{
    setPen(getPen());
    update();
}

ZelXShape *ZelXSimpleLine::clone()
{
    ZelXShape *copy = ZelXShape::clone();
    if (!copy)
        return nullptr;
    // Start before end, so that the dashes of the copy begin at the same end. Both points are
    // without the rotation.
    copy->drawPt(sceneStart(), false, true);
    copy->drawingPt(sceneEnd());
    copy->drawEnd();
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

QRectF ZelXSimpleLine::getSceneRect()
{
    // Uses the base class's shape, since the one below is widened by hitMargin for easier picking.
    // The mapping includes the rotation.
    return mapToScene(QGraphicsLineItem::shape()).boundingRect();
}

bool ZelXSimpleLine::canResize()
{
    return true;
}

void ZelXSimpleLine::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

QRectF ZelXSimpleLine::boundingRect() const
{
    return getPenRect();
}

QPainterPath ZelXSimpleLine::shape() const
{
    // The outline is rebuilt only when line or pen width differ from those it was made for;
    // anything else it comes to depend on must join this test. The width starts at -1, so that the
    // first call builds it.
    if (m_hitAreaLine != line() || m_hitAreaPenWidth != m_penWidth) {
        m_hitAreaLine = line();
        m_hitAreaPenWidth = m_penWidth;
        QPainterPath path(line().p1());
        path.lineTo(line().p2());
        m_hitArea = strokeOutline(path, m_penWidth + hitMargin);
    }
    return m_hitArea;
}

void ZelXSimpleLine::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QRectF bounds = boundingRect();
    if (bounds.width() <= 0 || bounds.height() <= 0)
        return;
    painter->setPen(pen());
    painter->setRenderHint(QPainter::Antialiasing);
    // Dashes begin where the drawing began.
    painter->drawLine(m_startPoint, m_endPoint);
}
