/*
 * Two overlays are drawn above an item of the board. The grey marks follow it: each sizeChange,
 * also after a change of zoom, takes the item's scene rectangle anew, and paint works from that
 * stored copy. The red frame takes the rectangle once, when it is made. Both use scene coordinates
 * as their own, so they fit only while they stay at position zero, unturned and unscaled.
 */
#include "zelx/zelxsymbols.h"

#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QPainter>

namespace {

// Both above every item of the board.
const double promptLayer = 899999999999989.0;
const double lockFrameLayer = 999999999999999.0;

const double markDepth = 9.0;

} // namespace

ZelXPromptSymbol::ZelXPromptSymbol(ZelXShape *shape)
    : m_view(shape->getView())
    , m_target(shape->getShapeObj())
{
    setZValue(promptLayer);
    if (m_view)
        connect(m_view, &ZelPainterBase::ZelPainter::matrixChanged, this, &ZelXPromptSymbol::sizeChange);
}

double ZelXPromptSymbol::zoom() const
{
    return m_view ? m_view->getXScale() : 1.0;
}

void ZelXPromptSymbol::sizeChange()
{
    // Has to come before m_rect changes: boundingRect returns m_rect, and the scene still needs
    // the old area to clear it.
    prepareGeometryChange();
    // At a zoom of 2 the depth is 4.5 scene units, which is 9 on the screen again.
    m_margin = markDepth / zoom();
    m_rect = m_target ? m_target->shape()->getSceneRect().adjusted(0, -m_margin, m_margin, 0) : QRectF();
    update();
}

void ZelXPromptSymbol::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (!m_target || m_rect.isEmpty())
        return;
    const double line = 1.0 / zoom();
    painter->setRenderHint(QPainter::Antialiasing);
    // The width is cut to a whole number: 2 at a zoom of 0.5, and 0 above a zoom of 1, which Qt
    // draws one pixel wide.
    painter->setPen(QPen(QColor("#C3C3C3"), int(line)));

    const double left = m_rect.left() + line / 2;
    const double right = m_rect.right() - line / 2 - m_margin;
    const double top = m_rect.top() + line / 2;
    painter->drawLine(QPointF(left, top), QPointF(left, top + m_margin - line));
    painter->drawLine(QPointF(right, top), QPointF(right, top + m_margin - line));
    painter->drawLine(QPointF(left, top + m_margin / 2), QPointF(right, top + m_margin / 2));

    const double side = m_rect.right() - line / 2;
    const double upper = top + m_margin;
    const double lower = m_rect.bottom() - line / 2;
    painter->drawLine(QPointF(side, upper), QPointF(side - m_margin, upper));
    painter->drawLine(QPointF(side, lower), QPointF(side - m_margin, lower));
    painter->drawLine(QPointF(side - m_margin / 2, upper), QPointF(side - m_margin / 2, lower));
}

ZelXSelectedSymbol::ZelXSelectedSymbol(ZelXShape *shape)
    : m_rect(shape->getSceneRect())
{
    setZValue(lockFrameLayer);
}

QRectF ZelXSelectedSymbol::boundingRect() const
{
    return m_rect.adjusted(-0.5, -0.5, 0.5, 0.5);
}

void ZelXSelectedSymbol::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(QColor("#FF0000"), 0.5));
    painter->drawRect(boundingRect());
}
