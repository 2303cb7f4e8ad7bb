/*
 * Paints the band without ever moving the item: setRect alone gives its place and size, in the
 * coordinates of the parent, and the stacking height is set once.
 */
#include "multioperate/rubberbandrectitem.h"

#include "multioperate/itemzvaluehelper.h"

#include <QPainter>

RubberBandRectItem::RubberBandRectItem()
{
    setZValue(double(ItemZValueHelper::rubberBandZValue()));
}

void RubberBandRectItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->setPen(QPen(QColor(0, 100, 179, 127), 1.0, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    painter->setBrush(QColor(63, 106, 125, 127));
    painter->drawRect(m_rect);
}
