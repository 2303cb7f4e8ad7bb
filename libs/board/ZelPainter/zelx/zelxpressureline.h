#pragma once

#include "zelx/ubgeometryutils.h"
#include "zelx/zelxlinearshape.h"

#include <QGraphicsItemGroup>

#include <memory>

class ZelXPressureLineStroke;
class ZelxPressureLineItem;

/**
 * A stroke of a stylus whose width follows the pressure. A child item shows its outline, a row of filled pieces. The
 * points are in scene coordinates while it is drawn, and around the centre afterwards.
 */
class ZELPAINTER_EXPORT ZelXPressureLine : public ZelXLinearShape, public QGraphicsItemGroup
{
    Q_OBJECT

public:
    explicit ZelXPressureLine(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXPressureLine() override;

    void drawTPt(const ZelXTabletPoint &point);
    void drawingTPt(const ZelXTabletPoint &point);
    /** Shows a straight piece to the pointer, while Shift is held. The point is not added. */
    void drawStraightTPt(const ZelXTabletPoint &point);
    const QVector<ZelXTabletPoint> &getTabletPoints() const { return m_points; }
    /** Whether no straight piece was drawn into the stroke: only then its shape is worth recognising. */
    bool isFreehand() const { return !m_straightUsed; }
    double widthFromPressure(double pressure) const;

    ZelXShape *clone() override;
    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;
    void drawEnd() override;
    void updateGeometry() override;
    void updatePen() override;
    bool canResize() override { return false; }
    bool isSupportLineSwitch() override { return false; }
    QList<ZelXShape *> eraseByPath(const QPainterPath &eraser, bool *changed) override;

    void deserialize(QDataStream &stream) override;
    void startDrawing(const ZelXTabletPoint &first, bool realTime) override;
    void drawingPts(QVector<ZelXTabletPoint> points) override;
    QPointF drawOrigin() const override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;

    /** The final pieces of the finished line, in its own coordinates. */
    QList<QPolygonF> outline() const;

    QRectF getSceneRect() override;
    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    bool contains(const QPointF &point) const override;
    bool collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const override;
    bool growsUnnoticed() const override { return !m_drawFinished; }
    void paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) override {}

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

private:
    QVector<ZelXTabletPoint> scenePoints() const;
    QVector<ZelXTabletPoint> recordPoints(int most) const;
    void readPoints(QDataStream &stream, int count, const TransMatrix &m);
    void draw(const QVector<ZelXTabletPoint> &points);
    void addPoint(const ZelXTabletPoint &point);
    void goOn();
    void growOutline(const ZelXTabletPoint &point);
    UBGeometryUtils::WidthPoint widthPoint(const ZelXTabletPoint &point) const;
    double hitReach() const;
    ZelXShape *makePiece(const QVector<ZelXTabletPoint> &points) const;

    QVector<ZelXTabletPoint> m_points;
    /** Where the pen pressed hardest. */
    double m_widest = 0;
    ZelxPressureLineItem *m_outlineItem;
    /** Only while the line is drawn. */
    std::unique_ptr<ZelXPressureLineStroke> m_stroke;
    bool m_straightUsed = false;
};
