/*
 * Plays the mouse for fingers on widgets that take no touch, and lets hands wipe. handle() ends
 * old contacts, takes back fingers that have become hands, gives the widgets a substitute touch
 * event and then leads the contacts through their roles: an untaken one is Waiting until it
 * becomes a Hand or is pressed as QtMouse or OwnMouse. m_fingers holds them by id. Sending an
 * event runs widget code that may change that map, so fingers are looked up again afterwards.
 * handleMouse() steps in for the mouse that Qt makes of a finger while a real button is down.
 */
#include "ZelTouchSupport/fingermice.h"

#include "ZelTouchSupport/gesturefilter.h"
#include "ZelTouchSupport/handtracker.h"
#include "ZelTouchSupport/zeltouch.h"

#include <QApplication>
#include <QTimer>

#include <private/qapplication_p.h>
#include <qpa/qwindowsysteminterface.h>

#include <optional>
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

HandTracker::Role handRole(int id)
{
    return ZelTouch::instance()->hands().role(id);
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

    // Hands go first, so that a finger which has just become one is taken back before this event
    // moves or releases it.
    leaveToHands(event.timestamp());
    // A copy, because enterBoard() may turn a move into a press at another place, and both
    // handOn() and follow() have to see that.
    QList<Touch> touches = event.touchPoints();
    for (Touch &touch : touches)
        enterBoard(touch, event.timestamp());
    handOn(window, event, touches);
    // Has to come after handOn(): follow() asks whether a widget has taken the new finger in that
    // delivery.
    for (const Touch &touch : qAsConst(touches))
        follow(event, touch);
    event.accept(); // or Qt would make a mouse of it
    return true;
}

/** Qt knows only one widget with a pressed button: each would get the release of the other. */
bool FingerMice::handleMouse(const QMouseEvent &event, bool isFinger)
{
    const bool presses = event.type() == QEvent::MouseButtonPress;
    if (!isFinger) {
        m_isMouseDown = event.buttons() != Qt::NoButton;
        // A real press while Qt's finger mouse is down takes that finger over here, for the rest
        // of its moves and its release.
        m_isQtMouseOurs = m_isQtMouseOurs || (presses && m_qtMouse.isDown());
        return false;
    }
    const QPointF global = event.screenPos();
    if (presses) {
        m_qtMouse = FingerMouse(QApplication::widgetAt(event.globalPos()));
        m_isQtMouseOurs = m_isMouseDown;
        // With the real mouse down the finger gets a press played by m_qtMouse. Otherwise Qt
        // delivers the press and takeOver() just notes it, so that a later real press still finds
        // the finger down.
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
    // The map is emptied before letGo() sends anything, since widget code may enter here again.
    // merge() then puts the fingers of other windows back, but keeps an entry that has been added
    // under the same id meanwhile.
    for (auto &[id, finger] : std::exchange(m_fingers, {})) {
        if (finger.window && finger.window != window)
            left.emplace(id, finger);
        else
            letGo(finger, time);
    }
    m_fingers.merge(left);
}

/** A line that begins beside a board starts where it enters it. */
void FingerMice::enterBoard(Touch &touch, ulong time)
{
    const auto found = m_fingers.find(touch.id());
    if (touch.state() != Qt::TouchPointMoved || found == m_fingers.end())
        return;
    Finger &finger = found->second;
    if (finger.role != Waiting && finger.role != QtMouse && finger.role != OwnMouse)
        return;
    const std::optional<QPointF> entry =
        GestureFilter::entry(finger.mouse.widget(), finger.way.last(), touch.screenPos());
    if (!entry)
        return;
    letGo(finger, time);
    // From here on it is a new contact: handOn() sees the press and replaces the old Finger
    // entirely.
    touch.setState(Qt::TouchPointPressed);
    touch.setScreenPos(*entry);
}

/**
 * The widgets get all touches but those that are a mouse. While a menu is open Qt gives them none, and a new finger
 * belongs to the menu: it chooses something or closes it.
 */
void FingerMice::handOn(QWindow *window, const QTouchEvent &event, const QList<Touch> &touches)
{
    const bool isMenuOpen = QApplication::activePopupWidget();
    QList<Touch> others;
    Qt::TouchPointStates states;
    for (const Touch &touch : touches) {
        Finger &finger = m_fingers[touch.id()];
        if (touch.state() == Qt::TouchPointPressed) {
            finger = Finger();
            // The lookup above has already added this finger, so a size of 1 means that it is
            // alone, and Qt would make its mouse of it. A second one finds 2 and plays a mouse of
            // its own.
            finger.isForQt = isMenuOpen || m_fingers.size() == 1;
            finger.window = window;
            finger.way = ContactWay(touch.screenPos(), event.timestamp());
            finger.mouse = FingerMouse(QApplication::widgetAt(touch.screenPos().toPoint()));
            if (isMenuOpen || GestureFilter::isAroundBoard(finger.mouse.widget()))
                finger.role = Waiting;
        }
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
    // Begin needs all of the handed-on touches to be new, and End all to be lifted. One pressed
    // and one moved make an update.
    const QEvent::Type type = states == Qt::TouchPointPressed    ? QEvent::TouchBegin
                              : states == Qt::TouchPointReleased ? QEvent::TouchEnd
                                                                 : QEvent::TouchUpdate;
    QTouchEvent substitute(type, event.device(), event.modifiers(), states, others);
    substitute.setTimestamp(event.timestamp());
    substitute.setWindow(window);
    // isSubstitute() compares addresses, so this may be set only while the event on the stack is
    // being delivered.
    m_substitute = &substitute;
    QCoreApplication::sendEvent(window, &substitute);
    m_substitute = nullptr;
}

void FingerMice::follow(const QTouchEvent &event, const Touch &touch)
{
    const int id = touch.id();
    const ulong time = event.timestamp();
    const auto found = m_fingers.find(id);
    if (found == m_fingers.end() || touch.state() == Qt::TouchPointStationary)
        return; // the touch has ended meanwhile
    Finger &finger = found->second;
    if (touch.state() == Qt::TouchPointPressed) {
        if (finger.role == Touching && !isTaken(event.device(), id))
            finger.role = Waiting;
        if (finger.role == Waiting)
            hold(id, event.device());
        return;
    }
    finger.way.goTo(touch.screenPos());
    // Before lift(), which erases the finger and with it the link to its eraser.
    if (finger.role == Hand)
        wipe(finger, touch);
    if (touch.state() == Qt::TouchPointReleased)
        lift(id, time);
    else
        move(id, time);
}

/** Until it is clear that this is no hand. */
void FingerMice::hold(int id, const QTouchDevice *device)
{
    Finger &finger = m_fingers[id];
    if (handRole(id) >= HandTracker::PartOfHand) {
        finger.role = Hand;
    } else if (device && device->capabilities() & QTouchDevice::Area) {
        // The panel tells sizes, so a hand may still show itself within these 150 ms. The id may
        // belong to another contact by then, which the start time reveals. One that LiesBeside
        // stays Waiting: move() may press it later, and lift() does so in any case.
        QTimer::singleShot(HoldTime, this, [this, id, since = finger.way.time()] {
            const auto found = m_fingers.find(id);
            if (found != m_fingers.end() && found->second.role == Waiting && found->second.way.time() == since &&
                handRole(id) != HandTracker::LiesBeside)
                press(found->second);
        });
    } else {
        press(finger);
    }
}

void FingerMice::move(int id, ulong time)
{
    Finger &waiting = m_fingers[id];
    // A finger 12 pixels from its start after 30 ms goes on waiting. Its next move at 45 ms or
    // later presses it at the start, and the code below then sends the move as well.
    if (waiting.role == Waiting && !waiting.way.isStill() && time - waiting.way.time() >= StartTime &&
        handRole(id) != HandTracker::LiesBeside)
        press(waiting);
    const auto found = m_fingers.find(id);
    if (found == m_fingers.end())
        return; // it has opened a menu, and the menu has been closed since
    Finger &finger = found->second;
    if (finger.role == QtMouse)
        sendForQt(finger, QEvent::MouseMove, finger.way.last(), time);
    else if (finger.role == OwnMouse)
        finger.mouse.move(finger.way.last(), time);
}

void FingerMice::lift(int id, ulong time)
{
    Finger &finger = m_fingers[id];
    finger.isLifted = true;
    if (finger.role == Waiting) {
        // A menu opens within the press and stays there until it is closed. It has to hear of the release.
        QTimer::singleShot(0, this, [this, id, time] { release(id, time); });
        press(finger);
    }
    release(id, time);
}

void FingerMice::press(Finger &finger)
{
    finger.role = finger.isForQt ? QtMouse : OwnMouse;
    // Set before the press is sent, because a menu may run inside it. True means that a menu seen
    // later can be this finger's own, which leaveToHands() may close.
    finger.mayOpenMenu = !QApplication::activePopupWidget();
    if (finger.isForQt)
        sendForQt(finger, QEvent::MouseButtonPress, finger.way.start(), finger.way.time());
    else
        finger.mouse.press(finger.way.start(), finger.way.time());
}

void FingerMice::release(int id, ulong time)
{
    const auto found = m_fingers.find(id);
    // lift() may ask for this twice. The first call erases the finger, and isLifted keeps the
    // second from ending a new contact that has the same id and is still down.
    if (found == m_fingers.end() || !found->second.isLifted)
        return;
    // Copied and erased first, so that code run by the release finds the finger gone.
    Finger finger = found->second;
    m_fingers.erase(found);
    if (finger.role == QtMouse)
        sendForQt(finger, QEvent::MouseButtonRelease, finger.way.last(), time);
    else if (finger.role == OwnMouse)
        finger.mouse.release(finger.way.last(), time);
}

/** The real release will not come. What was pressed is not clicked. */
void FingerMice::letGo(Finger &finger, ulong time)
{
    const Role role = std::exchange(finger.role, Touching);
    if (role == OwnMouse)
        finger.mouse.cancel(time);
    else if (role == QtMouse)
        sendForQt(finger, QEvent::MouseButtonRelease, finger.mouse.beside(), time);
    else if (const std::shared_ptr<GesturePointer> eraser = finger.eraser.lock())
        eraser->abandon();
}

void FingerMice::sendForQt(const Finger &finger, QEvent::Type type, QPointF global, ulong time)
{
    const bool moves = type == QEvent::MouseMove;
    if (!finger.window)
        return;
    QWindowSystemInterface::handleMouseEvent<QWindowSystemInterface::SynchronousDelivery>(
        finger.window, time, finger.window->mapFromGlobal(global.toPoint()), global,
        type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, moves ? Qt::NoButton : Qt::LeftButton, type,
        Qt::NoModifier, Qt::MouseEventSynthesizedByQt);
}

// Hands

void FingerMice::leaveToHands(ulong time)
{
    for (auto &[id, finger] : m_fingers) {
        if (finger.role == Touching || finger.role == Hand || handRole(id) < HandTracker::PartOfHand)
            continue;
        QWidget *menu = QApplication::activePopupWidget();
        if (menu && finger.mayOpenMenu)
            menu->close();
        // letGo() leaves the role at Touching, so Hand has to be set after it.
        letGo(finger, time);
        finger.role = Hand;
    }
}

void FingerMice::wipe(Finger &finger, const Touch &touch)
{
    const bool lifts = touch.state() == Qt::TouchPointReleased;
    if (const std::shared_ptr<GesturePointer> eraser = finger.eraser.lock()) {
        const PointerPosition position{touch.pos(), touch.screenPos()};
        lifts ? eraser->release(position) : eraser->move(position);
    } else if (!lifts && finger.mouse.widget() && handRole(touch.id()) == HandTracker::WipingHand) {
        // Wiping starts with a move, not with a lift, and is tried again at the next move while
        // there is no living eraser.
        finger.eraser = GestureFilter::startPalm(finger.mouse.widget(), FingerContact + quint64(touch.id()),
                                                 ZelTouch::instance()->hands().lastWay(touch.id()));
    }
}
