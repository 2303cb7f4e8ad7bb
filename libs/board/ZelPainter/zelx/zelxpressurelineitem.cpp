#include "zelx/zelxpressurelineitem.h"

#include "zelx/antialiasingpathitem.h"
#include "zelx/zelxpressureline.h"

#include <QPainter>
#include <QPen>
#include <QStyleOptionGraphicsItem>

ZelxPressureLineItem::ZelxPressureLineItem(const QPolygonF &polygon, ZelXPressureLine *owner)
    : QGraphicsPolygonItem(polygon)
    , m_owner(owner)
{
    setPen(Qt::NoPen);
    setBrush(owner->getLineColor());
    // An outline that crosses itself at a bend has no hole there.
    setFillRule(Qt::WindingFill);
    // Without this the painter is told to paint everything.
    setFlag(ItemUsesExtendedStyleOption);
    owner->addToGroup(this);
}

void ZelxPressureLineItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget)
{
    painter->setRenderHint(QPainter::Antialiasing);
    clipErased(painter, *m_owner, *this, option->exposedRect);
    QGraphicsPolygonItem::paint(painter, option, widget);
}
