/*
 * Spans, paints and hit-tests an ellipse kept as a box in scene coordinates. takePress picks the
 * mode when a drawing begins, and updateAnchorRect turns a later point into size, origin and
 * centre, either between two corners or around the anchor. Painting and scene bounds share
 * outlineIn; paint and contains share showsCentre, so that a visible centre mark can also be hit.
 */
#include "zelx/zelxellipse.h"

#include "ZelPainterBase/paintparam.h"
#include "view/windowpainting.h"

#include <QPainter>

#include <cmath>

ZelXEllipse::ZelXEllipse(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXBoxShape(scene, Outline)
    , QGraphicsEllipseItem(parent)
{
    m_type = ShapeEllipse;
    initBoxItem(this);
}

ZelXEllipse::~ZelXEllipse() = default;

void ZelXEllipse::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

QPointF ZelXEllipse::takePress(QPointF press, Qt::KeyboardModifiers modifiers)
{
    // Replaces whatever setDrawFromCenter had chosen before.
    m_drawFromCenter = modifiers & Qt::ControlModifier;
    return press;
}

void ZelXEllipse::updateAnchorRect(QPointF point)
{
    if (!m_drawFromCenter) {
        ZelXBoxShape::updateAnchorRect(point);
        return;
    }
    const QPointF offset = point - m_anchorPoint;
    spanAroundAnchor(point, std::abs(offset.x()), std::abs(offset.y()));
}

// With the anchor at (100, 100) and a point at (130, 80) the halves are 30 and 20, which gives a
// box of 60 by 40 with its origin at (70, 80).
void ZelXEllipse::spanAroundAnchor(QPointF point, double halfWidth, double halfHeight)
{
    updateBoundingRect(point);
    m_width = 2 * halfWidth;
    m_height = 2 * halfHeight;
    m_originX = m_anchorPoint.x() - halfWidth;
    m_originY = m_anchorPoint.y() - halfHeight;
    m_centreX = m_anchorPoint.x();
    m_centreY = m_anchorPoint.y();
}

QRectF ZelXEllipse::getSceneRect()
{
    // Maps the curve and not its box: a circle 20 wide keeps bounds of about 20 when turned, where
    // its turned box would need up to 28.
    return mapToScene(outlineIn(getPenRect())).boundingRect();
}

QPainterPath ZelXEllipse::outlineIn(const QRectF &rect) const
{
    QPainterPath path;
    path.addEllipse(rect);
    return path;
}

QRectF ZelXEllipse::boundingRect() const
{
    // Room for the centre mark.
    const bool isDot = std::abs(m_height - m_width) <= 1e-6 && m_height < 2.0;
    const double margin = !m_drawFinished || isDot ? 2.0 : 0.0;
    return getPenRect().adjusted(-margin, -margin, margin, margin);
}

QPainterPath ZelXEllipse::shape() const
{
    return hitArea();
}

bool ZelXEllipse::contains(const QPointF &point) const
{
    // The item's origin is its centre, so the length of the point is its distance from the mark:
    // (3, 4) is 5 away and within the 6 allowed.
    return isHit(point) || (showsCentre(scaledBox()) && std::hypot(point.x(), point.y()) <= hitMargin / 2);
}

bool ZelXEllipse::showsCentre(const QRectF &box) const
{
    if (!m_drawFinished || std::abs(box.width() - box.height()) <= 1.0)
        return true;
    return m_type == ShapeCircle && (box.width() > 2.0 || box.height() > 2.0);
}

void ZelXEllipse::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (WindowPainting::isOver())
        return;
    const QRectF box = scaledBox();
    painter->setRenderHint(QPainter::Antialiasing);
    if (getFillColor().alpha() != 0) {
        painter->setPen(Qt::NoPen);
        painter->setBrush(getFillColor());
        painter->drawEllipse(box.adjusted(-0.5, -0.5, 0.5, 0.5));
    }

    // Too small to show its dashes.
    const double shortest = 2.0 * m_penWidth;
    const bool solid = m_lineStyle == LineDashed && m_width <= shortest && m_height <= shortest;
    painter->setPen(solid ? PaintParam::createPen(m_penWidth, getLineColor()) : pen());
    // The fill brush may still be set from above, and drawPath would then fill a second time,
    // which shows with a translucent colour.
    painter->setBrush(Qt::NoBrush);
    painter->drawPath(withoutTightCurves(outlineIn(box), m_penWidth));

    if (showsCentre(box)) {
        const QPointF centre = box.center();
        const int arm = 2;
        painter->setPen(getLineColor());
        painter->drawLine(int(centre.x() - arm), int(centre.y()), int(centre.x() + arm), int(centre.y()));
        painter->drawLine(int(centre.x()), int(centre.y() - arm), int(centre.x()), int(centre.y() + arm));
    }
}
