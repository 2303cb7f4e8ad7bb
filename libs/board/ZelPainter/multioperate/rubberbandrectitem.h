#pragma once

#include <QGraphicsItem>

/** The rectangle that is dragged open to select items. The selection manager makes, repaints and deletes it. */
class RubberBandRectItem : public QGraphicsItem
{
public:
    RubberBandRectItem();

    QRectF boundingRect() const override { return m_rect; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    void setRect(const QRect &rect) { m_rect = rect; }

private:
    QRectF m_rect;
};
