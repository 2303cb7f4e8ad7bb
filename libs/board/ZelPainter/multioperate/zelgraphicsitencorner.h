#pragma once

#include <QGraphicsItem>

class ZelGraphicsView;
class ZelSceneControl;

/**
 * One handle of a selection, of the same size at every zoom. A child item of the selection control, owned by the
 * handles that made it.
 */
class ZelGraphicsItenCorner : public QGraphicsItem
{
public:
    enum Kind { MenuButton, RotateButton, ResizeCorner, GroupCorner };

    /** The corner index is a ResizeHandle or the corner of a group; buttons have none. */
    ZelGraphicsItenCorner(Kind kind, int cornerIndex, ZelSceneControl *control);

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

    Kind kind() const { return m_kind; }
    int cornerIndex() const { return m_cornerIndex; }
    /** Whether a press at the scene point takes the handle; easier to hit by finger than it looks. */
    bool isHit(QPointF scenePoint) const;
    /** Finds its place around the selection, within the part of the scene that is seen. */
    void place(const QRectF &range, const QRectF &visible);
    void setScenePos(QPointF scenePoint);
    /** The angle that a rotate button shows while it is dragged. */
    void setAngle(double degrees);
    /** Looks and bounds depend on the status of the control. */
    void prepareStatusChange() { prepareGeometryChange(); }
    /** The place above the handle, where a menu hangs. */
    QPointF menuAnchor() const;

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;

private:
    bool isRotating() const;
    QRectF labelRect() const;
    QRectF hitRect(double reach) const;
    QString picture() const;

    const Kind m_kind;
    const int m_cornerIndex;
    ZelSceneControl *const m_control;
    ZelGraphicsView *const m_view;
    double m_angle = 0;
    /** Of the selection, in pixels of the view. */
    QSizeF m_rangeSize;
};
