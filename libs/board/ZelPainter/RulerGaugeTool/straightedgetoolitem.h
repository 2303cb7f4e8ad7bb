#pragma once

#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

/**
 * Ruler and set squares: tools with straight edges along which the board draws lines, and with buttons that close,
 * lengthen and turn them.
 */
class StraightEdgeToolItem : public RulerGaugeToolBaseItem
{
    Q_OBJECT

public:
    explicit StraightEdgeToolItem(RulerGaugeToolScene *scene);

    QByteArray serializeState() override;
    void applyState(QByteArray &record) override;
    void setAuthority(bool authority) override;
    void finishDrawing() override;
    bool isStateChanged() override;
    bool drawsAt(QPointF itemPoint) const override;

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    void endPress() override;

    virtual QRectF closeButtonRect() const = 0;
    virtual QRectF resizeButtonRect() const = 0;
    virtual QRectF rotateButtonRect() const = 0;
    /** Where others find the tool: the place in the scene as in records, and the size of the body. */
    virtual QRectF place() const = 0;
    virtual void setPlace(const QRectF &place) = 0;
    virtual bool isBody(QPointF pos) const = 0;
    /** The point by which the tool is moved. */
    virtual QPointF dragAnchor() const = 0;
    /** The point that stays when the tool is turned. */
    virtual QPointF fixedPoint() const = 0;
    virtual void resizeWith(const QGraphicsSceneMouseEvent *event) = 0;

    virtual bool isAtEdge(QPointF pos) const = 0;
    /** Where a stroke begins that is pressed here; the edge stays the same until its end. */
    virtual QPointF startAlongEdge(QPointF pos) = 0;
    /** Where the stroke has got to, and how long it is. */
    virtual QPointF pointAlongEdge(QPointF pos) const = 0;
    virtual double lengthAlongEdge(QPointF pos) const = 0;

    void updateButtons();
    virtual void layoutButtons();

    RulerGaugeToolSvgItem *m_closeButton;
    RulerGaugeToolSvgItem *m_rotateButton;
    RulerGaugeToolSvgItem *m_resizeButton;

private:
    bool m_drawing = false;
};
