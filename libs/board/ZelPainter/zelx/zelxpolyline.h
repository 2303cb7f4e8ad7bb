#pragma once

#include "zelx/zelxlinearshape.h"

#include <QGraphicsPolygonItem>

/**
 * Straight lines from point to point: open without a fill, else a closed polygon. The shapes of the catalogue are made
 * of it. Once drawn, the item sits at the middle of its box and turns about it.
 */
class ZELPAINTER_EXPORT ZelXPolyline : public ZelXLinearShape, public QGraphicsPolygonItem
{
    Q_OBJECT

public:
    explicit ZelXPolyline(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXPolyline() override;

    /** An invisible polygon still takes the pointer. */
    void setVisibleFlag(bool on);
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
    bool canResize() override;
    bool hasPlace() const override { return !m_vertices.isEmpty(); }

    QPointF drawOrigin() const override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;

    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    void announceGeometryChange() override { prepareGeometryChange(); }
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

private:
    bool isClosed() const;

    QVector<QPointF> m_vertices;
    bool m_visibleFlag = true;
};
