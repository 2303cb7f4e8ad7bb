/*
 * Sends a widget the left-button mouse events of one finger; send() converts the global place for
 * the widget and its window, and m_isDown gives the button state.
 */
#include "ZelTouchSupport/fingermouse.h"

#include <QGuiApplication>
#include <QLineF>
#include <QMouseEvent>
#include <QStyleHints>

void FingerMouse::press(QPointF global, ulong time)
{
    const QStyleHints *hints = QGuiApplication::styleHints();
    const bool again = m_lastClickTime != 0 && time - m_lastClickTime < ulong(hints->mouseDoubleClickInterval()) &&
                       QLineF(m_lastClickPoint, global).length() < hints->touchDoubleTapDistance();
    // With an interval of 400 ms, taps at 1000, 1300 and 1500 in one place give press, double
    // click, press: the 0 left by the second keeps the third from pairing with it.
    m_lastClickTime = again ? 0 : time;
    m_lastClickPoint = global;
    m_isDown = true;
    send(again ? QEvent::MouseButtonDblClick : QEvent::MouseButtonPress, global, time);
}

void FingerMouse::takeOver(QPointF global)
{
    m_isDown = true;
    m_position = global;
}

void FingerMouse::move(QPointF global, ulong time)
{
    if (m_isDown)
        send(QEvent::MouseMove, global, time);
}

void FingerMouse::release(QPointF global, ulong time)
{
    if (!m_isDown)
        return;
    // Cleared before sending, so that the event reports no button held and a nested release does
    // nothing.
    m_isDown = false;
    send(QEvent::MouseButtonRelease, global, time);
}

void FingerMouse::send(QEvent::Type type, QPointF global, ulong time)
{
    m_position = global;
    if (!m_widget)
        return;
    const bool moves = type == QEvent::MouseMove;
    const QPointF local = global - m_widget->mapToGlobal(QPoint());
    QMouseEvent event(type, local, m_widget->window()->mapFromGlobal(global.toPoint()), global,
                      moves ? Qt::NoButton : Qt::LeftButton, m_isDown ? Qt::LeftButton : Qt::NoButton,
                      QGuiApplication::keyboardModifiers(), Qt::MouseEventSynthesizedByApplication);
    event.setTimestamp(time);
    QCoreApplication::sendEvent(m_widget, &event);
}
