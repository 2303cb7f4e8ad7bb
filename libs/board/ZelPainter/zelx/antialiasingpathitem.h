#pragma once

#include <QGraphicsPathItem>
#include <QVector2D>
#include <QVector>

class ZelXShape;
class ZelXStrokeBase;

/** While erasers work on a finished stroke, its child items leave out what they have touched. */
void clipErased(QPainter *painter, const ZelXShape &stroke, const QGraphicsItem &item, const QRectF &exposed);

/**
 * Shows the line of a stroke, the tapered tail too, as one area: a see-through colour would be darker where two areas
 * meet. While the stroke is drawn its line grows without a notice to the scene, which would cost more than the drawing;
 * the stroke asks for the repaints itself. So the scene must work without an item index.
 */
class AntialiasingPathItem : public QGraphicsPathItem
{
public:
    explicit AntialiasingPathItem(ZelXStrokeBase *owner);

    /** The line looks different from now on. */
    void forgetOutline();

    QRectF boundingRect() const override;
    /** A press hits the stroke, not its line. */
    QPainterPath shape() const override { return {}; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    void fillOutline(QPainter *painter, const QRectF &exposed);

    ZelXStrokeBase *m_owner;
    /** Pairs of float, as a page holds thousands of strokes. */
    QVector<QVector2D> m_outline;
    double m_outlineScale = 0;
    bool m_isCrowded = false;
};
