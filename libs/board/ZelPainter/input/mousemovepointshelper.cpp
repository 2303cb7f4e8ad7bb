/*
 * Asks the system for its pointer history at a move, cuts it at the last position used and puts
 * the rest in time order. init comes first, as it measures the scales and resets the reference.
 */
#include "input/mousemovepointshelper.h"

#include "input/zelnative.h"

#include <QGraphicsView>

namespace {

/** Display coordinates come back as 16-bit values: left of and above the main screen they are 65536 too large. */
int signedCoordinate(int value)
{
    // For example, 65526 becomes -10, while 1200 stays as it is.
    return value > 32767 ? value - 65536 : value;
}

} // namespace

void MouseMovePointsHelper::init(QGraphicsView *view)
{
    m_lastUsed = QPoint(-1000, -1000);
    m_dpiScale = 1.0;
    if (!view)
        return;
    const QWidget *viewport = view->viewport();
    const QPointF from = view->mapToScene(viewport->mapFromGlobal(QPoint(100, 100)));
    const QPointF to = view->mapToScene(viewport->mapFromGlobal(QPoint(200, 200)));
    // Both points lie 100 pixels apart on each axis: a scene distance of 50 gives a scale of 0.5.
    m_sceneScale = (to - from) / 100.0;
    m_dpiScale = ZelNative::dpiScale(view->window());
}

void MouseMovePointsHelper::setLastPoint(QPoint point)
{
    m_referenceForced = true;
    m_forcedReference = point;
}

void MouseMovePointsHelper::getMouseMovePoints(QPoint current, QList<QPoint> &points)
{
    QVector<QPoint> newestFirst;
    if (ZelNative::pointerHistory(current, newestFirst) >= 0)
        points = pointsSince(m_referenceForced ? m_forcedReference : m_lastUsed, current, newestFirst);
    else
        points = {current};
    // Moves on even when the history failed, and a forced reference serves one answer only.
    m_lastUsed = current;
    m_referenceForced = false;
}

QPoint MouseMovePointsHelper::toPhysicalPoint(QPointF global) const
{
    return (global * m_dpiScale).toPoint();
}

QList<QPointF> MouseMovePointsHelper::toLogicalPoints(const QList<QPoint> &points) const
{
    QList<QPointF> logical;
    logical.reserve(points.size());
    for (const QPoint &point : points)
        logical.append(QPointF(point) / m_dpiScale);
    return logical;
}

QList<QPoint> MouseMovePointsHelper::pointsSince(QPoint reference, QPoint current, const QVector<QPoint> &newestFirst)
{
    QList<QPoint> points;
    for (const QPoint &entry : newestFirst) {
        const QPoint point(signedCoordinate(entry.x()), signedCoordinate(entry.y()));
        // With entries D, C, B, A and reference B the answer is C, D. If the newest entry is the
        // reference itself, the current position is still returned.
        if (point == reference)
            return points.isEmpty() ? QList<QPoint>{current} : points;
        points.prepend(point);
    }
    return {current};
}
