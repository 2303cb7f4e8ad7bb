#include "ZelTouchSupport/fingertracker.h"

#include "ZelTouchSupport/gesturefilter.h"
#include "ZelTouchSupport/gesturetarget.h"
#include "ZelTouchSupport/zelgesture.h"

#include <QGuiApplication>
#include <QLineF>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWidget>

#include <algorithm>
#include <utility>

namespace {
constexpr quint64 FingerContact = 1ull << 33; // plus Qt's id of the touch point
constexpr int HoldTime = 150;                 // ms until one finger counts as alone
constexpr double HoldDistance = 10.0;         // or the way after which it does
constexpr double PalmSize = 60.0;
constexpr double BoxSize = 20.0;
constexpr ulong SwipeTime = 300; // ms
constexpr double SwipeDistance = 80.0;

PointerPosition positionOf(const QTouchEvent::TouchPoint &touch)
{
    return {touch.pos(), touch.screenPos()};
}

bool isPalm(const QTouchEvent::TouchPoint &touch)
{
    const QSizeF size = touch.ellipseDiameters();
    return std::max(size.width(), size.height()) >= PalmSize;
}

double distance(const PointerPosition &a, const PointerPosition &b)
{
    return QLineF(a.global, b.global).length();
}
} // namespace

FingerTracker::FingerTracker(GestureTarget &target)
    : m_target(target)
    , m_pointer(target, GesturePen, ZelXGesturePoint::Finger)
{}

FingerTracker::~FingerTracker() = default;

void FingerTracker::handle(const QTouchEvent &event)
{
    m_time = event.timestamp();
    if (event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchCancel) {
        abandon(); // whatever is still down by our account has been lifted elsewhere
        m_fingers.clear();
        m_stage = Idle;
        if (event.type() == QEvent::TouchCancel)
            return;
    }

    const QList<Touch> touches = event.touchPoints();
    // New fingers come first: they may change what the move of an old one means.
    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointPressed)
            press(touch);
    }
    const bool mouseFollows = m_mouseDown;
    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointMoved)
            move(touch);
    }
    if (event.touchPointStates() & Qt::TouchPointMoved)
        updateTwoFingers();
    deliverWriting();
    const int leader = indexOf(m_leader);
    if (mouseFollows && leader >= 0 && m_fingers[leader].position.global != m_mousePosition.global)
        sendMouse(QEvent::MouseMove, m_fingers[leader].position);

    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointReleased)
            release(touch);
    }
    deliverWriting();
    if (m_fingers.isEmpty())
        m_stage = Idle;
    if (indexOf(m_leader) < 0)
        releaseMouse();
}

void FingerTracker::abandon()
{
    m_holdTimer.stop();
    m_held.clear();
    switch (std::exchange(m_stage, m_fingers.isEmpty() ? Idle : Ignored)) {
    case Drawing:
        m_pointer.abandon();
        break;
    case Wiping:
        if (m_wiped)
            m_wiped->palm().abandon();
        break;
    case Pinching:
        emit ZelGesture::instance()->scaleEnded(m_target.widget());
        break;
    case BoxSelecting:
        selectBox(Qt::GestureCanceled);
        break;
    case Writing:
        for (Finger &finger : m_fingers) {
            if (std::exchange(finger.writes, false))
                write(finger, PointRelease, finger.position);
        }
        deliverWriting();
        break;
    default:
        break;
    }
    releaseMouse();
}

void FingerTracker::abandon(int gestureType)
{
    const bool affected = (gestureType == ZelGesture::Drawing && m_stage == Drawing) ||
                          (gestureType == ZelGesture::Pinch && m_stage == Pinching) ||
                          (gestureType == ZelGesture::TwoFingerSelect && m_stage == BoxSelecting) ||
                          (gestureType == ZelGesture::MultiWriting && m_stage == Writing);
    if (affected)
        abandon();
}

void FingerTracker::timerEvent(QTimerEvent *)
{
    stopHolding();
}

void FingerTracker::press(const Touch &touch)
{
    const PointerPosition position = positionOf(touch);
    m_fingers.append({touch.id(), position, isPalm(touch)});
    switch (m_stage) {
    case Idle:
        m_leader = touch.id();
        m_pressPoint = position.global;
        m_pressTime = m_time;
        if (startWiping(touch, {position}))
            break;
        m_stage = Held;
        m_held = {position};
        m_holdTimer.start(HoldTime, this);
        break;
    case Held:
        if (!startWiping(touch, {position}))
            startTwoFingers();
        break;
    case Refused:
        startTwoFingers();
        break;
    case Drawing:
        if (!m_target.hasGrabbed(ZelGesture::MultiWriting))
            break;
        m_pointer.handOver();
        m_stage = Writing;
        m_fingers.first().writes = true;
        startWriting(m_fingers.last(), {position});
        break;
    case Writing:
        startWriting(m_fingers.last(), {position});
        break;
    case BoxSelecting:
        abandon();
        break;
    default:
        break;
    }
}

void FingerTracker::move(const Touch &touch)
{
    const int index = indexOf(touch.id());
    if (index < 0)
        return;
    const PointerPosition position = positionOf(touch);
    m_fingers[index].position = position;
    const bool leads = touch.id() == m_leader;
    switch (m_stage) {
    case Held:
        m_held.append(position);
        if (!startWiping(touch, m_held) && QLineF(m_pressPoint, position.global).length() >= HoldDistance)
            stopHolding();
        break;
    case Drawing:
        if (leads)
            m_pointer.move(position);
        break;
    case Wiping:
        if (leads && m_wiped)
            m_wiped->palm().move(position);
        break;
    case Writing:
        m_fingers[index].isPalm |= isPalm(touch); // a hand is small when it touches down
        if (!m_fingers[index].writes)
            break;
        m_fingers[index].writes = !m_fingers[index].isPalm;
        write(m_fingers[index], m_fingers[index].writes ? PointMove : PointRelease, position);
        break;
    default:
        break;
    }
}

void FingerTracker::release(const Touch &touch)
{
    if (m_stage == Held)
        stopHolding(); // a quick dot
    if (m_stage == BoxSelecting) {
        m_stage = Ignored;
        selectBox(Qt::GestureFinished);
    }
    const int index = indexOf(touch.id());
    if (index < 0)
        return;
    const PointerPosition position = positionOf(touch);
    const Finger lifted = m_fingers.takeAt(index);
    if (touch.id() == m_leader) {
        m_mousePosition = position;
        if (m_stage == Drawing) {
            m_stage = Ignored;
            m_pointer.release(position);
        } else if (m_stage == Refused) {
            m_stage = Ignored;
            noticeSwipe(position.global);
        } else if (m_stage == Wiping) {
            m_stage = Ignored;
            if (m_wiped)
                m_wiped->palm().release(position);
        }
    }
    if (m_stage == Pinching) {
        m_stage = Ignored;
        emit ZelGesture::instance()->scaleEnded(m_target.widget());
    } else if (lifted.writes) {
        write(lifted, PointRelease, position);
    }
}

void FingerTracker::stopHolding()
{
    m_holdTimer.stop();
    const QVector<PointerPosition> held = std::exchange(m_held, {});
    m_pointer.setId(FingerContact + quint64(m_leader));
    m_stage = !m_fingers.first().isPalm && m_pointer.press(held.first()) ? Drawing : Refused;

    const QStyleHints *hints = QGuiApplication::styleHints();
    const bool again = m_lastClickTime != 0 &&
                       m_pressTime - m_lastClickTime < ulong(hints->mouseDoubleClickInterval()) &&
                       QLineF(m_lastClickPoint, m_pressPoint).length() < hints->touchDoubleTapDistance();
    m_lastClickTime = again ? 0 : m_pressTime;
    m_lastClickPoint = m_pressPoint;
    sendMouse(again ? QEvent::MouseButtonDblClick : QEvent::MouseButtonPress, held.first());

    for (int i = 1; i < held.size(); ++i) {
        m_pointer.move(held[i]);
        sendMouse(QEvent::MouseMove, held[i]);
    }
}

bool FingerTracker::startWiping(const Touch &touch, const QVector<PointerPosition> &path)
{
    if (!isPalm(touch))
        return false;
    GestureFilter *taker = GestureFilter::palmTaker(m_target.widget(), touch.screenPos());
    if (!taker)
        return false;
    m_holdTimer.stop();
    m_leader = touch.id();
    m_wiped = taker;
    m_stage = Wiping;
    taker->palm().setId(FingerContact + quint64(touch.id()));
    if (!taker->palm().press(path.first()))
        m_stage = Ignored;
    for (int i = 1; i < path.size(); ++i)
        taker->palm().move(path[i]);
    m_held.clear();
    return true;
}

void FingerTracker::startTwoFingers()
{
    m_holdTimer.stop();
    QVector<PointerPosition> held = std::exchange(m_held, {});
    releaseMouse();
    if (m_fingers.size() < 2)
        return; // that click has opened a dialog, which ended the touch
    const PointerPosition first = m_fingers[0].position;
    const PointerPosition second = m_fingers[1].position;
    if (m_target.mayStart(ZelGesture::Pinch, (first.global + second.global) / 2)) {
        m_stage = Pinching;
        m_pinchStart = m_pinchLast = std::max(1.0, distance(first, second));
        emit ZelGesture::instance()->scaleAboutToStart(m_target.widget());
    } else if (m_target.mayStart(ZelGesture::TwoFingerSelect, first.global)) {
        m_stage = BoxSelecting;
        selectBox(Qt::GestureStarted);
    } else if (m_target.hasGrabbed(ZelGesture::MultiWriting)) {
        m_stage = Writing;
        if (held.isEmpty())
            held = {first};
        startWriting(m_fingers[0], held);
        startWriting(m_fingers[1], {second});
    } else {
        m_stage = Ignored;
    }
}

void FingerTracker::updateTwoFingers()
{
    if (m_stage == BoxSelecting) {
        selectBox(Qt::GestureUpdated);
    } else if (m_stage == Pinching) {
        const double now = std::max(1.0, distance(m_fingers[0].position, m_fingers[1].position));
        if (now == m_pinchLast)
            return;
        const double last = std::exchange(m_pinchLast, now);
        emit ZelGesture::instance()->painterScaleUpdated(m_target.widget(), now / m_pinchStart, now / last);
    }
}

void FingerTracker::selectBox(Qt::GestureState state)
{
    const QPointF first = m_fingers[0].position.global;
    const QPointF second = m_fingers[1].position.global;
    const QPointF span = second - first;
    const bool wide = qAbs(span.x()) >= BoxSize || qAbs(span.y()) >= BoxSize;
    m_target.boxSelect(state, first, second, wide && m_fingers.size() == 2);
}

void FingerTracker::startWriting(Finger &finger, const QVector<PointerPosition> &path)
{
    // Boards decide by the drawing gesture who may draw, so each finger asks for that as well.
    finger.writes = !finger.isPalm && m_target.mayStart(ZelGesture::MultiWriting, path.first().global) &&
                    m_target.mayStart(ZelGesture::Drawing, path.first().global);
    if (!finger.writes)
        return;
    write(finger, PointPress, path.first());
    for (int i = 1; i < path.size(); ++i)
        write(finger, PointMove, path[i]);
}

void FingerTracker::write(const Finger &finger, PointStatus status, const PointerPosition &position)
{
    ZelXGesturePoint point(FingerContact + quint64(finger.id), position.pos, position.global, 1.0, GesturePen, status,
                           PriorityNone);
    point.setDeviceType(ZelXGesturePoint::Finger);
    m_written.append(point);
}

void FingerTracker::deliverWriting()
{
    if (m_written.isEmpty())
        return;
    const bool goesOn = std::any_of(m_fingers.cbegin(), m_fingers.cend(), [](const Finger &f) { return f.writes; });
    const Qt::GestureState state =
        m_writingStarted ? (goesOn ? Qt::GestureUpdated : Qt::GestureFinished) : Qt::GestureStarted;
    m_writingStarted = goesOn;
    m_target.write(state, std::exchange(m_written, {}));
}

void FingerTracker::sendMouse(QEvent::Type type, const PointerPosition &position)
{
    const bool moves = type == QEvent::MouseMove;
    const bool lifts = type == QEvent::MouseButtonRelease;
    if ((moves || lifts) && !m_mouseDown)
        return;
    m_mouseDown = !lifts;
    m_mousePosition = position;
    QWidget *widget = m_target.widget();
    QMouseEvent event(type, position.pos, widget->window()->mapFromGlobal(position.global.toPoint()), position.global,
                      moves ? Qt::NoButton : Qt::LeftButton, lifts ? Qt::NoButton : Qt::LeftButton,
                      QGuiApplication::keyboardModifiers(), Qt::MouseEventSynthesizedByApplication);
    event.setTimestamp(m_time);
    QCoreApplication::sendEvent(widget, &event);
}

void FingerTracker::releaseMouse()
{
    sendMouse(QEvent::MouseButtonRelease, m_mousePosition);
}

void FingerTracker::noticeSwipe(QPointF end) const
{
    const QPointF way = end - m_pressPoint;
    if (m_time - m_pressTime <= SwipeTime && qAbs(way.x()) >= SwipeDistance && qAbs(way.x()) >= 2 * qAbs(way.y()))
        emit ZelGesture::instance()->swipeStart(m_target.widget(), Qt::Horizontal, way.x() > 0 ? 1 : -1, 0);
}

int FingerTracker::indexOf(int id) const
{
    const auto found = std::find_if(m_fingers.cbegin(), m_fingers.cend(), [id](const Finger &f) { return f.id == id; });
    return found == m_fingers.cend() ? -1 : int(found - m_fingers.cbegin());
}
