#pragma once

#include "zelx/zelxlinearshape.h"

#include <QGraphicsPolygonItem>

/**
 * A part of a circle between two angles, closed by the radii at its ends. Angles are radians, clockwise on the screen
 * from the right.
 */
class ZELPAINTER_EXPORT ZelXCircleArc : public ZelXLinearShape, public QGraphicsPolygonItem
{
    Q_OBJECT

public:
    explicit ZelXCircleArc(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXCircleArc() override;

    /** The direction says which of the two ways around the arc takes; the other flags only travel along. */
    void setDrawdata(const QPointF &centre, double radius, double startAngle, double endAngle, quint8 directionFlag,
                     quint8 auxFlagA, quint8 auxFlagB);
    void setEndAngle(double endAngle, quint8 directionFlag);
    double getRadius() const { return m_radius; }
    double getStartAngle() const { return m_startAngle; }
    double getEndAngle() const { return m_endAngle; }
    quint8 getDirectionFlag() const { return m_directionFlag; }
    quint8 getAuxFlagA() const { return m_auxFlagA; }
    quint8 getAuxFlagB() const { return m_auxFlagB; }

    ZelXShape *clone() override;
    QRectF getSceneRect() override { return m_arcSceneRect; }
    /** Moves the top left corner of what is painted. */
    void setPos(double x, double y) override;
    void updateGeometry() override;
    void updatePen() override;
    void drawPt(QPointF point, bool flag, bool realTime) override;
    void drawingPt(QPointF point) override;
    void drawEnd() override;
    bool canResize() override;
    bool hasPlace() const override { return m_radius > 0; }

    QPointF drawOrigin() const override { return m_centre; }
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;
    void decodeDrawing(QDataStream &stream) override;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    void announceGeometryChange() override { prepareGeometryChange(); }
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

private:
    void buildSector();
    void followSceneRect();

    QPointF m_centre;
    double m_radius = 0;
    double m_startAngle = 0;
    double m_endAngle = 0;
    quint8 m_directionFlag = 0;
    quint8 m_auxFlagA = 0;
    quint8 m_auxFlagB = 0;
    QRectF m_arcSceneRect;
    /** Around the centre. */
    QPainterPath m_sectorPath;
};
