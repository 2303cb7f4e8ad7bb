#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"

#include <QGesture>
#include <QVector>

/** Several fingers that write at once, each a contact of its own. */
class ZelMultiWrittingGesture : public QGesture
{
    Q_OBJECT

public:
    explicit ZelMultiWrittingGesture(QObject *parent = nullptr);
    ~ZelMultiWrittingGesture() override;

    /** The points of all fingers since the last delivery. */
    QVector<ZelXGesturePoint> getData() const { return m_points; }
    void setPoints(QVector<ZelXGesturePoint> points);

private:
    QVector<ZelXGesturePoint> m_points;
};
