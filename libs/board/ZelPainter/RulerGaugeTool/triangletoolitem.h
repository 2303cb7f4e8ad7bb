#pragma once

#include "RulerGaugeTool/straightedgetoolitem.h"

/**
 * A set square: a triangle with its right angle at the lower left, and lines along all three edges. It is turned and
 * resized about the right angle. Below, A is the right angle, B the upper corner and C the right one.
 */
class TriangleToolItem : public StraightEdgeToolItem
{
    Q_OBJECT

public:
    explicit TriangleToolItem(RulerGaugeToolScene *scene);

    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    QRectF closeButtonRect() const override;
    QRectF resizeButtonRect() const override;
    QRectF rotateButtonRect() const override;
    /** The angle at C in degrees. */
    virtual double hypotenuseAngle() const;

    QRectF place() const override;
    void setPlace(const QRectF &place) override;
    bool isBody(QPointF pos) const override;
    QPointF dragAnchor() const override { return incircleCentre(); }
    QPointF fixedPoint() const override { return rightAngleCorner(); }
    void resizeWith(const QGraphicsSceneMouseEvent *event) override;
    bool isAtEdge(QPointF pos) const override;
    QPointF startAlongEdge(QPointF pos) override;
    QPointF pointAlongEdge(QPointF pos) const override;
    double lengthAlongEdge(QPointF pos) const override;
    void layoutButtons() override;

    void setSize(QSizeF size);
    QRectF triangleRect() const;
    QPointF rightAngleCorner() const { return triangleRect().bottomLeft(); }
    QPointF incircleCentre() const;
    /** From B to C. */
    QLineF hypotenuse() const;
    /** A button beside the hypotenuse, at this distance from B. */
    QRectF buttonRect(double distance) const;

    // What each scale leaves free at its ends
    int m_leftScaleStart = 0;
    int m_leftScaleEnd = 0;
    int m_hypotenuseScaleStart = 0;
    int m_hypotenuseScaleEnd = 0;
    int m_bottomScaleStart = 0;
    int m_bottomScaleEnd = 0;
    int m_buttonInset = 0;
    int m_buttonSpacing = 0;

private:
    QPolygonF outline() const;
    QRectF bottomBand() const;
    QRectF leftBand() const;
    QPolygonF hypotenuseBand() const;
    void chooseEdge(QPointF pos);

    void paintBevels(QPainter *painter) const;
    void paintBottomScale(QPainter *painter) const;
    void paintLeftScale(QPainter *painter) const;
    void paintHypotenuseScale(QPainter *painter) const;

    // The edge along which a stroke is being drawn
    bool m_drawOnBottom = false;
    bool m_drawOnLeft = false;
    bool m_drawOnHypotenuse = false;
};

/** The set square with angles of 30 and 60 degrees. */
class RightTriangleToolItem : public TriangleToolItem
{
    Q_OBJECT

public:
    explicit RightTriangleToolItem(RulerGaugeToolScene *scene);

public slots:
    /** Opening is the scene's business. */
    void onControlTriRuler(bool open, bool &suc, QString &errorMsg);

protected:
    QRectF closeButtonRect() const override;
    QRectF resizeButtonRect() const override;
    QRectF rotateButtonRect() const override;
    double hypotenuseAngle() const override { return 30; }
};

/** The set square with two angles of 45 degrees. */
class IsoscelesRightTriangleToolItem : public TriangleToolItem
{
    Q_OBJECT

public:
    explicit IsoscelesRightTriangleToolItem(RulerGaugeToolScene *scene);

public slots:
    /** Opening is the scene's business. */
    void onControlIsoTriRuler(bool open, bool &suc, QString &errorMsg);

protected:
    double hypotenuseAngle() const override { return 45; }
};
