#pragma once

#include <QGraphicsItem>
#include <QPolygonF>
#include <QVector>

class ZelXPressureLine;

/**
 * Shows the outline of a pressure stroke, a row of filled pieces. They overlap, so a see-through line is first painted
 * opaque on a layer. While the stroke is drawn, pieces come without a notice to the scene, which would repaint the
 * whole stroke. A child of its stroke.
 */
class ZelxPressureLineItem : public QGraphicsItem
{
public:
    explicit ZelxPressureLineItem(ZelXPressureLine *owner);

    void addPiece(const QPolygonF &piece);
    /** From the last piece to the pen. */
    void setTail(const QPolygonF &tail);
    /** Shown until the next point. */
    void setStraight(const QPolygonF &straight);
    QRectF straightRect() const { return m_straight.boundingRect(); }
    /** A finished stroke is asked for its pieces at the next paint. */
    void forgetPieces();

    QRectF boundingRect() const override;
    /** A press hits the stroke, not its outline. */
    QPainterPath shape() const override { return {}; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    struct Piece
    {
        QPolygonF polygon;
        QRectF rect;
    };

    void repaint(const QRectF &rect);
    void makePieces();
    bool isCrowdedNear(const QRectF &place) const;
    void paintCrowded(QPainter &painter, const QRectF &exposed) const;
    void paintPieces(QPainter &painter, const QRectF &exposed) const;
    void paintLayer(QPainter &painter, const QRectF &exposed) const;

    ZelXPressureLine *m_owner;
    QVector<Piece> m_pieces;
    /** Of the finished stroke. */
    bool m_isCrowded = false;
    QPolygonF m_tail;
    QPolygonF m_straight;
};
