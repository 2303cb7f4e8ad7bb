/*
 * Sees events before their receivers do, through a filter on the application, and learns from the
 * raw ones of windows which device is in use. Touches go to the HandTracker first and to m_mice
 * after it, so the roles of the contacts are up to date by then. Stylus events feed the same
 * tracker and the signals of the barrel button. Device type and touch count are globals of this
 * file, shared by the static getters.
 */
#include "ZelTouchSupport/zeltouch.h"

#include "ZelTouchSupport/handtracker.h"
#include "ZelTouchSupport/vividipen.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QTabletEvent>
#include <QTouchEvent>
#include <QWindow>

#include <algorithm>
#include <utility>

namespace {
ZelTouch *theTouch = nullptr;
int theDeviceType = ZelTouch::Mouse;
int theMaxTouchCount = 0;
bool thePainterAccelerate = false;
} // namespace

ZelTouch::ZelTouch()
    : m_hands(std::make_unique<HandTracker>())
{
    // The application object must exist before the first call of instance().
    qApp->installEventFilter(this);
}

ZelTouch::~ZelTouch() = default;

ZelTouch *ZelTouch::instance()
{
    if (!theTouch) {
        theTouch = new ZelTouch;
        qAddPostRoutine([] { delete std::exchange(theTouch, nullptr); });
    }
    return theTouch;
}

bool ZelTouch::eventFilter(QObject *watched, QEvent *event)
{
    // No finger hovers: a button that it has pressed would look chosen until the next mouse comes.
    if (event->type() == QEvent::Enter && qobject_cast<QAbstractButton *>(watched))
        return theDeviceType == TouchScreen;
    // Windows get each raw event once, before any widget does.
    if (!watched->isWindowType())
        return false;
    auto *window = static_cast<QWindow *>(watched);
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
        const auto *mouse = static_cast<QMouseEvent *>(event);
        // Qt marks the mouse events that it makes from touch and from stylus alike, so the device
        // that reported last decides between them.
        const bool isFinger = mouse->source() == Qt::MouseEventSynthesizedByQt && !m_isStylusLast;
        if (m_mice.handleMouse(*mouse, isFinger))
            return true;
        // Otherwise a tap would turn the device type back to Mouse and emit mousePressed a second
        // time, after its touch event has done so.
        if (mouse->source() != Qt::MouseEventNotSynthesized)
            break;
        theDeviceType = Mouse;
        if (event->type() == QEvent::MouseButtonPress)
            emit mousePressed(window, mouse->globalPos(), mouse->button() == Qt::LeftButton);
        break;
    }
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
        m_isStylusLast = true;
        noticeStylus(window, *static_cast<QTabletEvent *>(event));
        break;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel: {
        // Checked before anything is noted: a substitute changes neither the device type nor the
        // touch count, and the hands don't hear of it.
        if (m_mice.isSubstitute(event))
            break;
        m_isStylusLast = false;
        auto &touch = *static_cast<QTouchEvent *>(event);
        noticeTouch(window, touch);
        // Contacts on a touch pad don't lie on the screen, so they say nothing about hands there.
        // An event without a device counts as a touch screen, as in noticeTouch.
        if (!touch.device() || touch.device()->type() != QTouchDevice::TouchPad)
            m_hands->handle(*window, touch);
        return m_mice.handle(window, touch);
    }
    default:
        break;
    }
    return false;
}

void ZelTouch::noticeStylus(QWindow *window, const QTabletEvent &event)
{
    theDeviceType = Tablet;
    // The tip is the left button. When it hovers or lifts, the position is cleared, so that no
    // hand is judged by a place where the stylus no longer writes.
    const bool isWriting = event.buttons() & Qt::LeftButton;
    m_hands->noticeStylus(*window, isWriting ? std::make_optional(event.globalPosF()) : std::nullopt);
    if (event.type() == QEvent::TabletPress)
        emit mousePressed(window, event.globalPos(), event.button() == Qt::LeftButton);

    const Qt::MouseButtons barrel = event.buttons() & ~Qt::MouseButtons(Qt::LeftButton);
    const Qt::MouseButtons before = std::exchange(m_barrelButtons, barrel);
    // Only changes send signals: a button that stays held is in both sets and cancels out. If
    // Right gives way to Middle between two events, both signals go out, the press first.
    if (barrel & ~before)
        emit VividiPen::instance()->buttonMotionPressed();
    if (before & ~barrel)
        emit VividiPen::instance()->buttonMotionRelease();
}

void ZelTouch::noticeTouch(QWindow *window, const QTouchEvent &event)
{
    // Returning here keeps the largest count readable after the last finger has left.
    if (event.type() == QEvent::TouchEnd || event.type() == QEvent::TouchCancel)
        return;
    theDeviceType = event.device() && event.device()->type() == QTouchDevice::TouchPad ? TouchPad : TouchScreen;
    const QList<QTouchEvent::TouchPoint> &touches = event.touchPoints();
    // An update also lists the points that were lifted with it, and these no longer count.
    const int down = int(std::count_if(touches.cbegin(), touches.cend(), [](const QTouchEvent::TouchPoint &touch) {
        return touch.state() != Qt::TouchPointReleased;
    }));
    const bool begins = event.type() == QEvent::TouchBegin;
    // One finger, then three, then two leave 3 here until the next TouchBegin starts again from
    // its own count.
    theMaxTouchCount = begins ? down : std::max(theMaxTouchCount, down);
    if (begins)
        emit mousePressed(window, touches.first().screenPos().toPoint(), true);
}

int ZelTouch::deviceType()
{
    return theDeviceType;
}
bool ZelTouch::isThinTouch()
{
    return false;
}
int ZelTouch::getLastMaxTouchCount()
{
    return theMaxTouchCount;
}
bool ZelTouch::hasPainterAccelerate()
{
    return thePainterAccelerate;
}
Qt::KeyboardModifiers ZelTouch::keyboardModifiers()
{
    return QGuiApplication::keyboardModifiers();
}
void ZelTouch::setDeviceType(int type)
{
    // Holds only until the next raw event of a device sets the type again.
    theDeviceType = type;
}
void ZelTouch::setHasPainterAccelerate(bool on)
{
    thePainterAccelerate = on;
}
