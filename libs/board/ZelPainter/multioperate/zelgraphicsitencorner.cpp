#include "multioperate/zelgraphicsitencorner.h"

#include "multioperate/zelscenecontrol.h"

ZelGraphicsItenCorner::ZelGraphicsItenCorner(Kind kind, int cornerIndex, Style style, ZelSceneControl *control)
    : QGraphicsItem(control)
    , m_kind(kind)
    , m_cornerIndex(cornerIndex)
    , m_style(style)
    , m_control(control)
    , m_view(control->getGraphicsView())
{}

QRectF ZelGraphicsItenCorner::boundingRect() const
{
    return {};
}

void ZelGraphicsItenCorner::paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) {}

bool ZelGraphicsItenCorner::isHit(QPointF) const
{
    return false;
}

void ZelGraphicsItenCorner::place(const QRectF &, const QRectF &) {}

void ZelGraphicsItenCorner::setScenePos(QPointF) {}

void ZelGraphicsItenCorner::setAngle(double) {}

QPointF ZelGraphicsItenCorner::menuAnchor() const
{
    return {};
}
