#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"

#include <QGesture>
#include <QVector>

/** A palm that wipes over the board. */
class ZelPainterEraserGesture : public QGesture
{
    Q_OBJECT

public:
    explicit ZelPainterEraserGesture(QObject *parent = nullptr);
    ~ZelPainterEraserGesture() override;

    /** Takes the points since the last delivery, with positions relative to the widget. */
    QVector<ZelXGesturePoint> genData(QWidget *widget);
    void setPoints(QVector<ZelXGesturePoint> points);

private:
    QVector<ZelXGesturePoint> m_points;
};
