#pragma once

#include <QGraphicsPolygonItem>

class ZelXPressureLine;

/** One filled piece of a pressure stroke, in the stroke's colour. A child of its stroke. */
class ZelxPressureLineItem : public QGraphicsPolygonItem
{
public:
    ZelxPressureLineItem(const QPolygonF &polygon, ZelXPressureLine *owner);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    const ZelXPressureLine *m_owner;
};
