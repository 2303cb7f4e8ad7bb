/*
 * Keeps the points of a palm until they are taken, and places them in the widget's coordinates on
 * the way out.
 */
#include "ZelTouchSupport/zelpaintererasergesture.h"

#include <QWidget>

#include <utility>

ZelPainterEraserGesture::ZelPainterEraserGesture(QObject *parent)
    : QGesture(parent)
{}

ZelPainterEraserGesture::~ZelPainterEraserGesture() = default;

QVector<ZelXGesturePoint> ZelPainterEraserGesture::genData(QWidget *widget)
{
    QVector<ZelXGesturePoint> points = std::exchange(m_points, {});
    if (widget) {
        // With the widget's corner at (100, 50), a global point (150, 90) becomes (50, 40).
        // Without a widget the points keep the positions they came with.
        const QPointF origin = widget->mapToGlobal(QPoint(0, 0));
        for (ZelXGesturePoint &point : points)
            point.setPos(point.globalPos() - origin);
    }
    return points;
}

void ZelPainterEraserGesture::setPoints(QVector<ZelXGesturePoint> points)
{
    m_points = std::move(points);
}
