#pragma once

#include "zelx/curvegenerator.h"
#include "zelx/zelxlinearshape.h"

#include <QGraphicsItemGroup>

#include <memory>

class AntialiasingPathItem;

/**
 * A stroke of pen or highlighter. It keeps the points as they came; its curve generator makes the line from them, which
 * a child item shows. While it is drawn everything is in scene coordinates; at the end the line moves around the
 * centre, so that the stroke can be moved and rotated like any other item.
 */
class ZELPAINTER_EXPORT ZelXStrokeBase : public ZelXLinearShape, public QGraphicsItemGroup
{
    Q_OBJECT

public:
    using AntialiasingPathItem = ::AntialiasingPathItem;

    ~ZelXStrokeBase() override;

    ZelXShape *clone() override;
    QVector<ZelXTabletPoint> getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers) override;

    void drawPt(QPointF point, bool flag, bool liveTail) override;
    void drawingPt(QPointF point) override;
    void drawingPts(QVector<ZelXTabletPoint> points) override;
    void drawEnd() override;

    void updateGeometry() override;
    void updatePen() override;
    bool canResize() override { return false; }
    void setErasing(bool on) override;

    void deserialize(QDataStream &stream) override;
    QPointF drawOrigin() const override;
    void encodeDrawing(QDataStream &stream) override;

    QList<ZelXShape *> eraseByPath(const QPainterPath &eraser, bool *changed) override;
    /** The same for strokes with straight pieces. */
    virtual QList<ZelXShape *> eraseByPathPolyline(const QPainterPath &eraser, bool *changed);

    /** The points as they were drawn, in scene coordinates of that time. */
    const QVector<QPointF> &getPoints() const { return m_generator->points(); }
    /** Switches the tapered tail. The curve is smoothed in any case. */
    void setSmoothEnabled(bool on);
    bool isSmoothEnabled() const { return !(m_flags & FlagNoTail); }
    /** Whether the stroke may switch the stroke acceleration of touch panels on and off. */
    void setAccelerateEnabled(bool on) { m_panelAccelerationAllowed = on; }

    QRectF boundingRect() const override;
    QPainterPath shape() const override;
    bool contains(const QPointF &point) const override;
    bool collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const override;
    bool growsUnnoticed() const override { return !m_drawFinished; }
    void paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) override {}

public slots:
    void onViewModeAndTypeChanged() override;

protected:
    /** Travels with the lock flags in every record. */
    enum StrokeFlag : quint32 { FlagNoTail = 4 };

    ZelXStrokeBase(int type, ZelGraphicsScene *scene, QGraphicsItem *parent);

    /** Width and colour with which the stroke appears on the board. */
    virtual int drawnWidth() const = 0;
    virtual QColor drawnColor() const = 0;
    virtual bool canHaveTail() const = 0;
    /** How far the line reaches beside its middle. The corners of dashes reach farther than the sides. */
    double lineReach() const;
    /** How far beside its middle a press still takes it. */
    double hitReach() const;

    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

    bool hasPoint() const { return !getPoints().isEmpty(); }
    void showLive();
    void redrawCurve();
    void updateDirtyRect(const QRectF &rect);
    void startPanelAcceleration(const QPointF &point);
    void stopPanelAcceleration();

    bool m_lastPointValid = false;
    bool m_afterStraight = false;
    std::unique_ptr<ICurveGenerator> m_generator;

private:
    friend class ::AntialiasingPathItem;

    bool isLiveTailActive() const { return m_liveTail && !m_loading; }
    bool isPanelAccelerated() const { return m_panelAccelerationAllowed && !m_loading && m_lineStyle == 0; }
    void addPoints(const QVector<QPointF> &points);
    void ensureCurveItem();
    void showPen();
    QPen curvePen() const;
    bool isLongerThanDot() const;
    void finishGeometry();
    void restoreLivePaths();
    void showFinal();
    QVector<InkPiece> ink() const;
    QPointF turningPoint() const;
    // For the child item, in its coordinates.
    /** Of the finished line, as exact as the tolerance. */
    QVector<QVector2D> inkOutline(double tolerance) const;
    /** While it is drawn: the area of the pieces near the rectangle, to be filled in one go. */
    QPainterPath inkArea(const QRectF &near) const;
    /** Whether so many pieces are near that it takes long to make their area. */
    bool isLongNear(const QRectF &near) const;
    QPainterPath dashedLine() const;
    void packCurve();
    void updateCacheMode();
    QVector<CurveSegment> pieces() const;
    QPainterPath centreLine() const;

    QVector<QPointF> recordPoints() const;
    void readPoints(QDataStream &stream, int count, const TransMatrix &m);
    void replay(QVector<QPointF> points);
    void warnOfRecord(const char *fault);

    bool isDot() const;
    QTransform drawnToScene() const;
    bool isInside(const QPainterPath &eraser) const;
    bool isGrazed(const QPainterPath &eraser) const;
    ZelXShape *makePiece(const QVector<QPointF> &points, bool withTail) const;

    /** The document was loading when the stroke began: nobody watches it grow. */
    bool m_loading = false;
    bool m_liveTail = true;
    bool m_panelAccelerationAllowed = true;

    /** Where the centre was when the stroke was finished: the difference between drawn and own coordinates. */
    QPointF m_centreOffset;
    /** Of the finished stroke: every repaint of the board asks every stroke for it. */
    QRectF m_finalRect;
    bool m_hasGrownUnnoticed = false;
    AntialiasingPathItem *m_curveItem = nullptr;
};
