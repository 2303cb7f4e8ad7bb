/*
 * Turns the positions of one contact into a stroke for the target, which wipes for a palm and
 * draws otherwise. Moves and ends count only between a granted press and its release or taking
 * back; hovering needs no press.
 */
#include "ZelTouchSupport/gesturepointer.h"

#include "ZelTouchSupport/gesturetarget.h"
#include "ZelTouchSupport/zelgesture.h"

bool GesturePointer::press(const PointerPosition &position)
{
    abandon();
    const int gesture = m_type == GesturePalm ? ZelGesture::PalmEraser : ZelGesture::Drawing;
    // The target also fills m_simple here, which send reads for the whole stroke.
    if (!m_target.mayStart(gesture, position.global, &m_simple))
        return false;
    m_active = true;
    send(Qt::GestureStarted, PointPress, position);
    return true;
}

void GesturePointer::move(const PointerPosition &position)
{
    if (m_active)
        send(Qt::GestureUpdated, PointMove, position);
}

void GesturePointer::release(const PointerPosition &position)
{
    if (!m_active)
        return;
    // Cleared before sending, so a call back from the target can't end the stroke twice.
    m_active = false;
    m_isSure = true;
    send(Qt::GestureFinished, PointRelease, position);
}

// Ends at the last known position and unconfirmed, which tells it from a release.
void GesturePointer::takeBack()
{
    if (!m_active)
        return;
    m_active = false;
    m_isSure = false;
    send(Qt::GestureFinished, PointRelease, m_last);
}

void GesturePointer::hover(const PointerPosition &position)
{
    abandon();
    if (m_target.hasGrabbed(ZelGesture::Drawing))
        send(Qt::GestureUpdated, PointMove, position);
}

void GesturePointer::send(Qt::GestureState state, PointStatus status, const PointerPosition &position)
{
    m_last = position;
    // A stylus pressure of 0.4 is passed on as 0.4, but as 1.0 from a mouse device if m_simple is
    // set.
    const bool pressureLine = m_device == ZelXGesturePoint::Stylus && !m_simple;
    const bool likeMouse = m_device == ZelXGesturePoint::Stylus && m_simple;
    ZelXGesturePoint point(m_id, position.pos, position.global, pressureLine ? position.pressure : 1.0, m_type, status,
                           PriorityNone);
    point.setDeviceType(likeMouse ? ZelXGesturePoint::Mouse : m_device);
    point.setIsPressureLine(pressureLine);
    point.setIsConfirmed(m_isSure);
    m_target.draw(state, point);
}
