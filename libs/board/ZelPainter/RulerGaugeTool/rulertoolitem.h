/*
 * Answers the questions that StraightEdgeToolItem asks while it handles a press: where the buttons
 * and the body are, what counts as the edge and where a line along it runs. All positions are in
 * the item's own coordinates, except for place() and setPlace(), which use the parent's.
 */
#pragma once

#include "RulerGaugeTool/straightedgetoolitem.h"

/** The straight ruler. Lines run along its upper edge. */
class RulerToolItem : public StraightEdgeToolItem
{
    Q_OBJECT

public:
    explicit RulerToolItem(RulerGaugeToolScene *scene);

    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    /** Opening is the scene's business. */
    void onControlRuler(bool open, bool &suc, QString &errorMsg);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    QRectF closeButtonRect() const override;
    QRectF resizeButtonRect() const override;
    QRectF rotateButtonRect() const override;
    QRectF place() const override;
    /* Takes the size and position of the body; the rotation must be in m_rotation before. */
    void setPlace(const QRectF &place) override;
    bool isBody(QPointF pos) const override;
    QPointF dragAnchor() const override;
    QPointF fixedPoint() const override;
    void resizeWith(const QGraphicsSceneMouseEvent *event) override;
    bool isAtEdge(QPointF pos) const override;
    QPointF startAlongEdge(QPointF pos) override;
    QPointF pointAlongEdge(QPointF pos) const override;
    double lengthAlongEdge(QPointF pos) const override;

private:
    QRectF body() const;
    QRectF buttonRect(double left) const;

    const int m_scaleMargin = 30;
    /* Valid from a press on; resizeWith() reckons from it. */
    double m_widthAtPress = 0;
};
