#include "zelx/zelxpressurelineitem.h"

#include "zelgraphicsscene.h"
#include "zelx/zelxpressureline.h"

#include <QPainter>
#include <QPen>

ZelxPressureLineItem::ZelxPressureLineItem(const QPolygonF &polygon, ZelXPressureLine *owner)
    : QGraphicsPolygonItem(polygon)
    , m_owner(owner)
{
    setPen(Qt::NoPen);
    setBrush(owner->getLineColor());
    // An outline that crosses itself at a bend has no hole there.
    setFillRule(Qt::WindingFill);
    owner->addToGroup(this);
}

void ZelxPressureLineItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget)
{
    painter->setRenderHint(QPainter::Antialiasing);
    if (m_owner->isErasing() && !m_owner->isLockAll() && m_owner->isDrawFinished()) {
        const QPainterPath erased = m_owner->getScene()->getErasedPath();
        if (!erased.isEmpty()) {
            QPainterPath clip;
            clip.addRect(boundingRect());
            painter->setClipPath(clip.subtracted(mapFromScene(erased)), Qt::IntersectClip);
        }
    }
    QGraphicsPolygonItem::paint(painter, option, widget);
}
