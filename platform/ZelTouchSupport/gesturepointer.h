#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"

class GestureTarget;

/** Contact ids of fingers are this plus Qt's id of the touch point. */
constexpr quint64 FingerContact = 1ull << 33;

struct PointerPosition
{
    QPointF pos; // in the widget
    QPointF global;
    double pressure = 1.0;
};

/**
 * One pointer on its way over a widget: mouse, stylus, the finger that draws or the palm that wipes. Whatever happens,
 * each press that the widget has seen is followed by a release.
 */
class GesturePointer
{
public:
    GesturePointer(GestureTarget &target, GestureType type, ZelXGesturePoint::DeviceType device, quint64 id = 0)
        : m_target(target)
        , m_type(type)
        , m_device(device)
        , m_id(id)
    {}

    void setId(quint64 id) { m_id = id; }
    /** Until it is sure that this is a pointer, its stroke can be taken back. */
    void setSure(bool on) { m_isSure = on; }

    bool isDown() const { return m_active; }

    /** Asks the widget first. False when it refuses; the pointer then stays silent until its next press. */
    bool press(const PointerPosition &position);
    void move(const PointerPosition &position);
    void release(const PointerPosition &position);
    /** Moves without anything pressed: the outline of the eraser follows them. */
    void hover(const PointerPosition &position);
    /** The real release will not come. */
    void abandon() { release(m_last); }
    /** What it has done since its press never was. */
    void takeBack();
    /** Another gesture goes on with this contact. */
    void handOver() { m_active = false; }

private:
    void send(Qt::GestureState state, PointStatus status, const PointerPosition &position);

    GestureTarget &m_target;
    GestureType m_type;
    ZelXGesturePoint::DeviceType m_device;
    quint64 m_id;
    PointerPosition m_last;
    bool m_active = false;
    bool m_isSure = true;
    bool m_simple = false;
};
