#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"

#include <QGesture>
#include <QVector>

/** One pointer that draws: mouse, stylus or a single finger. */
class ZelPainterMouseGesture : public QGesture
{
    Q_OBJECT

public:
    explicit ZelPainterMouseGesture(QObject *parent = nullptr);
    ~ZelPainterMouseGesture() override;

    /** The points since the last delivery, in order. With keep false they are taken and none are left. */
    QVector<ZelXGesturePoint> genData(bool keep);
    void setPoints(QVector<ZelXGesturePoint> points);

private:
    QVector<ZelXGesturePoint> m_points;
};
