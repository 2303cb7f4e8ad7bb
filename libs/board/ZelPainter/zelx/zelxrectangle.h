/*
 * Joins the board's box shape with Qt's rectangle item, so that the scene's questions about
 * bounds, hits and painting are answered from the shape's own box.
 */
#pragma once

#include "zelx/zelxboxshape.h"

#include <QGraphicsRectItem>

/** A rectangle, drawn from corner to corner. */
class ZELPAINTER_EXPORT ZelXRectangle : public ZelXBoxShape, public QGraphicsRectItem
{
    Q_OBJECT

public:
    explicit ZelXRectangle(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXRectangle() override;

    void deserialize(QDataStream &stream) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    /* itemsAtScenePoint asks this, so isHit decides whether a press counts. */
    bool contains(const QPointF &point) const override { return isHit(point); }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    /* Qt needs this notice before the bounds change, not after. */
    void announceGeometryChange() override { prepareGeometryChange(); }
    void setItemRect(const QRectF &rect) override { setRect(rect); }
    QPainterPath outlineIn(const QRectF &rect) const override;
};
