#pragma once

#include "zelx/zelxboxshape.h"

#include <QGraphicsEllipseItem>

/** An ellipse in its box, drawn from corner to corner or from the centre outwards. Circles derive from it. */
class ZELPAINTER_EXPORT ZelXEllipse : public ZelXBoxShape, public QGraphicsEllipseItem
{
    Q_OBJECT

public:
    explicit ZelXEllipse(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXEllipse() override;

    /** Before the first point. */
    void setDrawFromCenter(bool on) { m_drawFromCenter = on; }

    void updateAnchorRect(QPointF point) override;
    QRectF getSceneRect() override;
    void deserialize(QDataStream &stream) override;
    QPointF takePress(QPointF press, Qt::KeyboardModifiers modifiers) override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    bool contains(const QPointF &point) const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    void announceGeometryChange() override { prepareGeometryChange(); }
    void setItemRect(const QRectF &rect) override { setRect(rect); }
    QPainterPath outlineIn(const QRectF &rect) const override;

    /** Takes the pen of an old record and draws around its first point, as far as the reach that the second one gives.
     */
    void readAroundCentre(QDataStream &stream, QPointF (*reach)(const QPointF &offset));

    void spanAroundAnchor(QPointF point, double halfWidth, double halfHeight);

    bool m_drawFromCenter = false;

private:
    bool showsCentre(const QRectF &box) const;
};
