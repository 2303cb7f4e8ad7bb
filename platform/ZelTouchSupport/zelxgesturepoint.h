#pragma once

#include <QMetaType>
#include <QPointF>

enum GestureType : int { GesturePalm = 0, GesturePen = 1 }; // the back of the hand, or one pointer that draws
enum PointStatus : int { PointPress = 0, PointMove = 1, PointRelease = 2 };
enum EnumPriority : int { PriorityNone = 0 };

/**
 * One position of one pointer on its way to the board. Points of a contact come as press, moves and release and share
 * its id, which no other contact has at that time.
 */
class ZelXGesturePoint
{
public:
    enum DeviceType : int { Mouse = 1, Finger = 2, Stylus = 3 }; // not the numbers of ZelTouch::deviceType

    ZelXGesturePoint() = default;
    ZelXGesturePoint(quint64 id, QPointF pos, QPointF globalPos, double pressure, GestureType type, PointStatus status,
                     EnumPriority priority)
        : m_id(id)
        , m_pos(pos)
        , m_globalPos(globalPos)
        , m_pressure(pressure)
        , m_type(type)
        , m_status(status)
        , m_priority(priority)
    {}

    quint64 id() const { return m_id; }
    QPointF pos() const { return m_pos; } // in the viewport
    QPointF globalPos() const { return m_globalPos; }
    double pressure() const { return m_pressure; } // 0.0 to 1.0
    GestureType type() const { return m_type; }
    PointStatus status() const { return m_status; }
    EnumPriority priority() const { return m_priority; }
    int deviceType() const { return m_deviceType; }
    bool isThin() const { return m_thin; }
    bool isPressureLine() const { return m_pressureLine; }
    /** An unconfirmed stroke disappears at its release. Points are confirmed until somebody says otherwise. */
    bool isConfirmed() const { return m_confirmed; }

    void setPos(QPointF pos) { m_pos = pos; }
    void setPressure(double pressure) { m_pressure = pressure; }
    void setDeviceType(int type) { m_deviceType = type; }
    void setIsThin(bool on) { m_thin = on; }
    void setIsPressureLine(bool on) { m_pressureLine = on; }
    void setIsConfirmed(bool on) { m_confirmed = on; }

private:
    quint64 m_id = 0;
    QPointF m_pos;
    QPointF m_globalPos;
    double m_pressure = 0.0;
    GestureType m_type = GesturePen;
    PointStatus m_status = PointPress;
    EnumPriority m_priority = PriorityNone;
    int m_deviceType = Mouse;
    bool m_thin = false;
    bool m_pressureLine = false;
    bool m_confirmed = true;
};

Q_DECLARE_METATYPE(ZelXGesturePoint)
Q_DECLARE_TYPEINFO(ZelXGesturePoint, Q_MOVABLE_TYPE);
