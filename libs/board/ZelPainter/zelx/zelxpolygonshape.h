#pragma once

#include "zelx/zelxlinearshape.h"

#include <QGraphicsPolygonItem>

/**
 * What polylines and triangles have in common: vertices that come one after the other, their records, and their place.
 * Once drawn, the item sits at the middle of its box and turns about it.
 */
class ZELPAINTER_EXPORT ZelXPolygonShape : public ZelXLinearShape, public QGraphicsPolygonItem
{
    Q_OBJECT

public:
    ~ZelXPolygonShape() override;

    /** In the scene while they are drawn, then around the middle. */
    QVector<QPointF> getPoints() const { return m_vertices; }

    ZelXShape *clone() override;
    QRectF getSceneRect() override;
    void updateGeometry() override;
    void updatePen() override;
    void drawPt(QPointF point, bool flag, bool realTime) override;
    void drawingPt(QPointF point) override;
    void drawingPts(QVector<ZelXTabletPoint> points) override;
    void drawEnd() override;
    bool hasPlace() const override { return !m_vertices.isEmpty(); }

    QPointF drawOrigin() const override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    bool contains(const QPointF &point) const override;
    bool collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    ZelXPolygonShape(int type, ZelGraphicsScene *scene, QGraphicsItem *parent);

    void announceGeometryChange() override { prepareGeometryChange(); }
    /** Whether the last vertex is joined to the first one. */
    virtual bool isClosed() const = 0;
    /** While the item is drawn. */
    virtual QPolygonF unfinishedPolygon() const { return m_vertices; }

    /** As they were before the item was turned. */
    QVector<QPointF> sceneVertices() const;
    void placeVertices(const QVector<QPointF> &sceneVertices);
    void writeVertices(QDataStream &stream, int count) const;
    /** Draws the item anew with the vertices of a record, of which some may be missing. */
    void readVertices(QDataStream &stream, const TransMatrix &m, int count);

private:
    QPainterPath outline() const;
    bool isFilled() const;
    /** How far beside the line a press still takes it. */
    double hitReach() const { return (m_penWidth + hitMargin) / 2; }

    QVector<QPointF> m_vertices;
};
