/*
 * Puts pointer data into Qt gesture events and sends them straight to one widget. The four gesture
 * objects live as long as the target and are refilled for each delivery, so a widget has to read
 * their points while it handles the event. Each delivery first stores its data, then sets the
 * state and sends synchronously.
 */
#include "ZelTouchSupport/gesturetarget.h"

#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelgestureprepareevent.h"

#include <QCoreApplication>
#include <QGestureEvent>
#include <QWidget>

#include <private/qgesture_p.h>

namespace {
// Only recognisers may set these, and no recogniser of Qt's can hold a finger back the way we do.
QGesturePrivate *inside(QGesture *gesture)
{
    return static_cast<QGesturePrivate *>(QObjectPrivate::get(gesture));
}
} // namespace

GestureTarget::GestureTarget(QWidget *widget)
    : m_widget(widget)
{
    // QGestureEvent::gesture() looks a gesture up by this type, so it must be the one that grab()
    // registers. It stays the same for good; only state and data change.
    inside(&m_drawing)->gestureType = ZelGesture::type(ZelGesture::Drawing);
    inside(&m_eraser)->gestureType = ZelGesture::type(ZelGesture::PalmEraser);
    inside(&m_writing)->gestureType = ZelGesture::type(ZelGesture::MultiWriting);
    inside(&m_boxSelect)->gestureType = ZelGesture::type(ZelGesture::TwoFingerSelect);
}

void GestureTarget::grab(int type)
{
    // The list holds each type once, so a single ungrab is enough however often it was grabbed.
    if (m_types.contains(type))
        return;
    m_types.append(type);
    m_widget->grabGesture(ZelGesture::type(type)); // QApplication drops gestures that a widget hasn't grabbed
}

void GestureTarget::ungrab(int type)
{
    if (m_types.removeOne(type))
        m_widget->ungrabGesture(ZelGesture::type(type));
}

bool GestureTarget::mayStart(int type, QPointF global, bool *simpleForTablet)
{
    if (!hasGrabbed(type))
        return false;
    // A QEvent starts out accepted, so a widget that leaves the question alone agrees. The answer
    // is there as soon as sendEvent returns.
    ZelGesturePrepareEvent question(type, global);
    QCoreApplication::sendEvent(m_widget, &question);
    // Written even when the widget refuses, but left untouched when the type isn't grabbed.
    if (simpleForTablet)
        *simpleForTablet = question.simpleForTablet();
    return question.isAccepted();
}

void GestureTarget::draw(Qt::GestureState state, const ZelXGesturePoint &point)
{
    if (point.type() == GesturePalm) {
        m_eraser.setPoints({point});
        send(m_eraserEnvelope, state);
    } else {
        m_drawing.setPoints({point});
        send(m_drawingEnvelope, state);
    }
}

void GestureTarget::write(Qt::GestureState state, const QVector<ZelXGesturePoint> &points)
{
    m_writing.setPoints(points);
    send(m_writingEnvelope, state);
}

void GestureTarget::boxSelect(Qt::GestureState state, QPointF first, QPointF second, bool selecting)
{
    m_boxSelect.setIsSelectStatus(selecting);
    m_boxSelect.setGlobalPoints(first.toPoint(), second.toPoint());
    send(m_boxSelectEnvelope, state);
}

void GestureTarget::send(const Envelope &envelope, Qt::GestureState state)
{
    inside(envelope.first())->state = state;
    QGestureEvent event(envelope);
    QCoreApplication::sendEvent(m_widget, &event);
}
