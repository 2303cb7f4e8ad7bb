#pragma once

#include "zelx/sizecalculators.h"
#include "zelx/zelxlinearshape.h"

#include <QGraphicsLineItem>

#include <optional>

/**
 * A straight line. Its item sits at the middle between the ends; rotation turns it about that point.
 */
class ZELPAINTER_EXPORT ZelXSimpleLine : public ZelXLinearShape, public QGraphicsLineItem
{
    Q_OBJECT

public:
    explicit ZelXSimpleLine(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXSimpleLine() override;

    ZelXShape *clone() override;
    QRectF getSceneRect() override;
    /** Shift turns the line to the nearest eighth of a turn. */
    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;

    // Here freeScale means that one end is dragged and the other stays.
    QByteArray calcuSizeStart(QRectF rect, int handle, bool compact, bool freeScale) override;
    QByteArray calcuSize(QPointF point, bool compact, bool freeScale) override;
    QByteArray startScale(bool compact) override;
    QByteArray scaleBy(double factor, bool compact) override;
    QByteArray getGeometryData(bool compact) override;
    void setBoxGeometry(bool on) override;
    void setGeometryData(const QByteArray &data, bool compact) override;

    void deserialize(QDataStream &stream) override;

    void updateGeometry() override;
    void updatePen() override;
    void drawPt(QPointF point, bool flag, bool realTime) override;
    void drawingPt(QPointF point) override;
    void drawEnd() override;
    bool canResize() override;
    ZelXTabletPoint straightened(const ZelXTabletPoint &point) const override;
    QPointF drawOrigin() const override { return sceneStart(); }
    void encodeDrawing(QDataStream &stream) override;

    QPointF snapPoint(QPointF point) const;

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    void announceGeometryChange() override;
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    void moveEndTo(QPointF point);
    /** Records and geometry data name the end first. Taken the other way round, dashes would begin there. */
    void takeEnds(QPointF end, QPointF start);
    /** Also where the square caps of a slanting dashed line reach beyond its bounds, which they would leave behind. */
    void repaintWithCaps();
    /** The ends in the scene, without the rotation. */
    QPointF sceneEnd() const { return pos() + m_endPoint; }
    QPointF sceneStart() const { return pos() + m_startPoint; }
    QByteArray keepGeometryData(QPointF p1, QPointF p2, bool compact);

    // In item coordinates.
    QPointF m_endPoint;
    QPointF m_startPoint;

    LineSizeCalculator m_sizeCalculator;
    QByteArray m_geometryData;
    /** Chosen at the first step of an end's drag. */
    std::optional<QPointF> m_fixedEnd;

    mutable QPainterPath m_hitArea;
    mutable QLineF m_hitAreaLine;
    mutable int m_hitAreaPenWidth = -1;
};
