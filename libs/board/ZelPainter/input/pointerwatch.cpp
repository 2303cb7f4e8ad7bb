/*
 * Follows stylus and fingers by filtering the events of the whole application. The constructor
 * hooks the object into qApp, eventFilter turns presses and releases into two flags, and isDown
 * joins these with the mouse buttons that Qt tracks itself. No event is ever consumed.
 */
#include "input/pointerwatch.h"

#include <QGuiApplication>
#include <QTabletEvent>
#include <QTouchEvent>

#include <algorithm>

// The application object must exist by now, since the filter is installed on it.
PointerWatch::PointerWatch()
{
    qApp->installEventFilter(this);
}

bool PointerWatch::isDown() const
{
    return QGuiApplication::mouseButtons() != Qt::NoButton || m_isStylusDown || m_areFingersDown;
}

bool PointerWatch::eventFilter(QObject *watched, QEvent *event)
{
    // Windows get each event of a device once. What the program sends itself may leave out some of the fingers.
    if (!watched->isWindowType() || !event->spontaneous())
        return false;
    switch (event->type()) {
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
        // A release of one button while another is still held keeps the flag set.
        m_isStylusDown = static_cast<QTabletEvent *>(event)->buttons() != Qt::NoButton;
        break;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate: {
        const QList<QTouchEvent::TouchPoint> &touches = static_cast<QTouchEvent *>(event)->touchPoints();
        // An update may report one finger released and another stationary; the flag then stays
        // true.
        m_areFingersDown = std::any_of(touches.cbegin(), touches.cend(), [](const QTouchEvent::TouchPoint &touch) {
            return touch.state() != Qt::TouchPointReleased;
        });
        break;
    }
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
        m_areFingersDown = false;
        break;
    default:
        break;
    }
    return false;
}
