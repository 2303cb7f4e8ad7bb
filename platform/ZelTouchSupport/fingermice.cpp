#include "ZelTouchSupport/fingermice.h"

#include <QApplication>

#include <private/qapplication_p.h>
#include <qpa/qwindowsysteminterface.h>

#include <algorithm>
#include <utility>

namespace {

/**
 * Whether a widget has taken this finger. Qt gives a new finger to the widget of the nearest one if one of the two
 * widgets lies within the other, so those that nobody takes must not count there.
 */
bool isTaken(QTouchDevice *device, int id)
{
    auto &touches = QGuiApplicationPrivate::instance()->activeTouchPoints;
    const auto touch = touches.find(QGuiApplicationPrivate::ActiveTouchPointsKey(device, id));
    if (touch == touches.end())
        return false;
    const auto *widget = qobject_cast<QWidget *>(touch->target);
    if (widget && widget->testAttribute(Qt::WA_WState_AcceptedTouchBeginEvent))
        return true;
    touch->target = nullptr;
    return false;
}

} // namespace

bool FingerMice::handle(QWindow *window, QTouchEvent &event)
{
    if (event.device() && event.device()->type() == QTouchDevice::TouchPad)
        return false;
    if (event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchCancel)
        forget(window, event.timestamp());
    if (event.type() == QEvent::TouchCancel)
        return false;

    const QList<Touch> touches = event.touchPoints();
    if (m_fingers.empty() && touches.size() == 1) {
        if (event.type() == QEvent::TouchBegin)
            m_fingers[touches.first().id()] = {window, First};
        return false;
    }
    const bool isMenuOpen = QApplication::activePopupWidget();
    const auto needsUs = [this, isMenuOpen](const auto &finger) {
        const Role role = finger.second.role;
        return role == OwnMouse || (role == Touching ? isMenuOpen : m_fingers.size() > 1);
    };
    const bool isForUs =
        event.touchPointStates() & Qt::TouchPointPressed || std::any_of(m_fingers.begin(), m_fingers.end(), needsUs);
    if (isForUs) {
        handOn(window, event);
        for (const Touch &touch : touches)
            follow(window, event, touch);
        event.accept(); // or Qt would make a mouse of a finger that writes
    }
    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointReleased)
            m_fingers.erase(touch.id());
    }
    return isForUs;
}

/** Qt knows only one widget with a pressed button: each would get the release of the other. */
bool FingerMice::handleMouse(const QMouseEvent &event, bool isFinger)
{
    const bool presses = event.type() == QEvent::MouseButtonPress;
    if (!isFinger) {
        m_isMouseDown = event.buttons() != Qt::NoButton;
        m_isQtMouseOurs = m_isQtMouseOurs || (presses && m_qtMouse.isDown());
        return false;
    }
    const QPointF global = event.screenPos();
    if (presses) {
        m_qtMouse = FingerMouse(QApplication::widgetAt(event.globalPos()));
        m_isQtMouseOurs = m_isMouseDown;
        m_isQtMouseOurs ? m_qtMouse.press(global, event.timestamp()) : m_qtMouse.takeOver(global);
        return m_isQtMouseOurs;
    }
    const bool isOurs = m_isQtMouseOurs && m_qtMouse.isDown();
    const bool lifts = event.type() == QEvent::MouseButtonRelease;
    if (isOurs)
        lifts ? m_qtMouse.release(global, event.timestamp()) : m_qtMouse.move(global, event.timestamp());
    else if (lifts)
        m_qtMouse = FingerMouse(nullptr);
    return isOurs;
}

void FingerMice::forget(const QWindow *window, ulong time)
{
    std::map<int, Finger> left;
    for (auto &[id, finger] : std::exchange(m_fingers, {})) {
        if (finger.window && finger.window != window)
            left.emplace(id, finger);
        else
            finger.mouse.cancel(time);
    }
    m_fingers.merge(left);
}

/**
 * The widgets get all touches but those that are a mouse. While a menu is open Qt gives them none, and a new finger
 * belongs to the menu: it chooses something or closes it.
 */
void FingerMice::handOn(QWindow *window, const QTouchEvent &event)
{
    const bool isMenuOpen = QApplication::activePopupWidget();
    QList<Touch> others;
    Qt::TouchPointStates states;
    for (const Touch &touch : event.touchPoints()) {
        Finger &finger = m_fingers[touch.id()];
        if (finger.role == First)
            finger.role = isTaken(event.device(), touch.id()) ? Touching : QtMouse;
        else if (isMenuOpen && touch.state() == Qt::TouchPointPressed)
            finger.role = QtMouse;
        if (finger.role != Touching)
            continue;
        others.append(touch);
        states |= touch.state();
    }
    if (!(states & ~Qt::TouchPointStates(Qt::TouchPointStationary)))
        return;
    if (isMenuOpen) {
        QApplicationPrivate::translateRawTouchEvent(QWidget::find(window->winId()), event.device(), others,
                                                    event.timestamp());
        return;
    }
    const QEvent::Type type = states == Qt::TouchPointPressed    ? QEvent::TouchBegin
                              : states == Qt::TouchPointReleased ? QEvent::TouchEnd
                                                                 : QEvent::TouchUpdate;
    QTouchEvent substitute(type, event.device(), event.modifiers(), states, others);
    substitute.setTimestamp(event.timestamp());
    substitute.setWindow(window);
    m_substitute = &substitute;
    QCoreApplication::sendEvent(window, &substitute);
    m_substitute = nullptr;
}

void FingerMice::follow(QWindow *window, const QTouchEvent &event, const Touch &touch)
{
    const ulong time = event.timestamp();
    const auto found = m_fingers.find(touch.id());
    if (found == m_fingers.end() || touch.state() == Qt::TouchPointStationary)
        return; // the touch has ended meanwhile
    Finger &finger = found->second;
    const bool presses = touch.state() == Qt::TouchPointPressed;
    const bool lifts = touch.state() == Qt::TouchPointReleased;
    const QPointF global = touch.screenPos();
    if (presses)
        finger.window = window;
    if (finger.role == QtMouse) {
        const QEvent::Type type = presses ? QEvent::MouseButtonPress
                                  : lifts ? QEvent::MouseButtonRelease
                                          : QEvent::MouseMove;
        QWindowSystemInterface::handleMouseEvent<QWindowSystemInterface::SynchronousDelivery>(
            window, time, window->mapFromGlobal(global.toPoint()), global, lifts ? Qt::NoButton : Qt::LeftButton,
            presses || lifts ? Qt::LeftButton : Qt::NoButton, type, Qt::NoModifier, Qt::MouseEventSynthesizedByQt);
    } else if (finger.role == OwnMouse) {
        lifts ? finger.mouse.release(global, time) : finger.mouse.move(global, time);
    } else if (presses && !isTaken(event.device(), touch.id())) {
        finger.role = OwnMouse;
        finger.mouse = FingerMouse(QApplication::widgetAt(global.toPoint()));
        finger.mouse.press(global, time);
    }
}
