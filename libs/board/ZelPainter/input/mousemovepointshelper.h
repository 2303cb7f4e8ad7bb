#pragma once

#include <QList>
#include <QPoint>
#include <QPointF>
#include <QVector>

class QGraphicsView;

/**
 * Finds the pointer positions that the system recorded between two move events, so that a fast freehand stroke gets
 * all of them. Positions are physical screen pixels. One is held by each input pipeline.
 */
class MouseMovePointsHelper
{
public:
    /** Measures the scales of the view's screen and transform. */
    void init(QGraphicsView *view);
    /** The next answer starts after this position instead of the last one used. */
    void setLastPoint(QPoint point);
    /** The positions since the last one used, oldest first, ending with the current one. */
    void getMouseMovePoints(QPoint current, QList<QPoint> &points);

    QPoint toPhysicalPoint(QPointF global) const;
    QList<QPointF> toLogicalPoints(const QList<QPoint> &points) const;
    /** Scene units per screen pixel. */
    QPointF sceneScale() const { return m_sceneScale; }
    double dpiScale() const { return m_dpiScale; }

    /** Recorded entries back to the reference, in time order; only the current position when it is not among them. */
    static QList<QPoint> pointsSince(QPoint reference, QPoint current, const QVector<QPoint> &newestFirst);

private:
    bool m_referenceForced = false;
    QPoint m_forcedReference;
    QPoint m_lastUsed;
    QPointF m_sceneScale;
    double m_dpiScale = 1.0;
};
