/*
 * Decides what the fingers on one target mean and keeps the answer in m_stage. The first finger is
 * Held until time, movement or its lift lets it draw, or a second one joins. The stage then
 * becomes Drawing, or Refused if the press is not taken; more fingers may pinch, select a box or
 * write. handle() works in a fixed order: presses, hands, moves, releases. m_leader is the finger
 * that draws and plays the mouse, while hands live in m_palms and wipe. Host code run on the way
 * may change m_fingers, so indices are looked up afresh.
 */
#include "ZelTouchSupport/fingertracker.h"

#include "ZelTouchSupport/gesturefilter.h"
#include "ZelTouchSupport/gesturetarget.h"
#include "ZelTouchSupport/handtracker.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zeltouch.h"

#include <QTouchDevice>

#include <algorithm>
#include <utility>

namespace {
// Times in ms.
constexpr int SecondTime = 400; // to hold a finger on a selection, where another one may follow to scale it
constexpr ulong SwipeTime = 300;
constexpr double SwipeDistance = 80.0;

PointerPosition positionOf(const QTouchEvent::TouchPoint &touch)
{
    return {touch.pos(), touch.screenPos()};
}

const HandTracker &hands()
{
    return ZelTouch::instance()->hands();
}
} // namespace

FingerTracker::FingerTracker(GestureTarget &target)
    : m_target(target)
    , m_pointer(target, GesturePen, ZelXGesturePoint::Finger)
    , m_mouse(target.widget())
{}

FingerTracker::~FingerTracker() = default;

void FingerTracker::handle(const QTouchEvent &event)
{
    m_time = event.timestamp();
    m_tellsSizes = event.device() && event.device()->capabilities() & QTouchDevice::Area;
    if (event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchCancel) {
        abandon(); // whatever is still down by our account has been lifted elsewhere
        m_fingers.clear();
        m_palms.clear();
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
    // Between presses and moves: a finger that has turned out to be a hand must not draw with this
    // event.
    leaveToHands();
    // Noted before the moves, because a press that happens among them replays its points to the
    // mouse by itself.
    const bool mouseFollows = m_mouse.isDown();
    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointMoved)
            move(touch);
    }
    if (event.touchPointStates() & Qt::TouchPointMoved)
        updateTwoFingers();
    startWaiting();
    deliverWriting();
    const int leader = indexOf(m_leader);
    if (mouseFollows && leader >= 0 && m_fingers[leader].position.global != m_mouse.position())
        m_mouse.move(m_fingers[leader].position.global, m_time);

    // Lifts come last, so that moves of the same event still belong to the gesture they would end.
    for (const Touch &touch : touches) {
        if (touch.state() == Qt::TouchPointReleased)
            release(touch);
    }
    deliverWriting();
    if (m_fingers.isEmpty())
        m_stage = Idle;
    if (indexOf(m_leader) < 0)
        m_mouse.release(m_lifted, m_time);
}

void FingerTracker::abandon()
{
    const QMap<int, Palm> palms = std::exchange(m_palms, {}); // their last points may run code of the host
    for (const Palm &palm : palms) {
        if (const std::shared_ptr<GesturePointer> eraser = palm.eraser.lock())
            eraser->abandon();
    }
    abandonFingers();
}

void FingerTracker::abandonFingers()
{
    m_holdTimer.stop();
    // The stage changes before anything is sent, so that nested calls find the gesture already
    // over. Fingers still down become Ignored: their further moves and lifts begin nothing.
    switch (std::exchange(m_stage, m_fingers.isEmpty() ? Idle : Ignored)) {
    case Drawing:
        m_pointer.abandon();
        break;
    case Pinching:
        emit ZelGesture::instance()->scaleEnded(m_target.widget());
        break;
    case BoxSelecting:
        selectBox(Qt::GestureCanceled);
        break;
    case Writing:
        for (Finger &finger : m_fingers) {
            finger.waits = false;
            finger.isSure = true;
            if (std::exchange(finger.writes, false))
                write(finger, PointRelease, finger.position);
        }
        deliverWriting();
        break;
    default:
        break;
    }
    m_mouse.release(m_mouse.position(), m_time);
}

void FingerTracker::abandon(int gestureType)
{
    const bool affected = (gestureType == ZelGesture::Drawing && m_stage == Drawing) ||
                          (gestureType == ZelGesture::Pinch && m_stage == Pinching) ||
                          (gestureType == ZelGesture::TwoFingerSelect && m_stage == BoxSelecting) ||
                          (gestureType == ZelGesture::MultiWriting && m_stage == Writing);
    if (affected)
        abandonFingers();
}

void FingerTracker::timerEvent(QTimerEvent *)
{
    const Finger &finger = m_fingers.first();
    if (hands().role(finger.id) == HandTracker::LiesBeside)
        return; // until it moves by itself or is lifted
    // The first expiry comes after 150 ms. Where a pinch may start, the timer runs 250 ms more,
    // 400 in all, to give a second finger time to follow. Otherwise, and at the second expiry,
    // stopHolding() lets the finger draw.
    if (!std::exchange(m_isHeldLonger, true) && m_target.mayStart(ZelGesture::Pinch, finger.position.global))
        m_holdTimer.start(SecondTime - HoldTime, this);
    else
        stopHolding();
}

void FingerTracker::press(const Touch &touch)
{
    if (hands().isHand(touch.id())) {
        m_palms.insert(touch.id(), {});
        return;
    }
    const PointerPosition position = positionOf(touch);
    // The last value is isSure: where the panel tells no sizes, the finger is sure from the start
    // and leaveToHands() passes it over.
    m_fingers.append({touch.id(), position, ContactWay(position.global, m_time), {position}, !m_tellsSizes});
    if (m_stage == Held && !m_fingers.first().way.isStill())
        stopHolding(); // that one draws already
    if (indexOf(touch.id()) < 0)
        return; // a click has opened a dialog, which ended the touch
    switch (m_stage) {
    case Idle:
        startHolding();
        break;
    case Held:
    case Refused:
        startTwoFingers();
        break;
    case Drawing:
        // Without this grab the new finger stays in the list but does nothing, and the first goes
        // on drawing.
        if (!m_target.hasGrabbed(ZelGesture::MultiWriting))
            break;
        m_pointer.handOver();
        m_stage = Writing;
        m_fingers.first().writes = true;
        m_fingers.last().waits = true;
        break;
    case Writing:
        m_fingers.last().waits = true;
        break;
    case BoxSelecting:
        abandonFingers();
        break;
    default:
        break;
    }
}

void FingerTracker::move(const Touch &touch)
{
    const PointerPosition position = positionOf(touch);
    const int index = indexOf(touch.id());
    if (index < 0) {
        wipe(touch);
        return;
    }
    Finger &finger = m_fingers[index];
    finger.position = position;
    finger.way.goTo(position.global);
    const bool draws = finger.writes || (m_stage == Drawing && touch.id() == m_leader);
    // Points are kept until the finger is both sure and drawing, as stopHolding() has to replay
    // them.
    if (!finger.isSure || !draws)
        finger.points.append(position);
    if (hands().role(finger.id) == HandTracker::Writer)
        makeSure(finger);

    if (m_stage == Writing && finger.writes)
        write(finger, PointMove, position);
    else if (m_stage == Drawing && touch.id() == m_leader)
        m_pointer.move(position);
    else if (m_stage == Held && !finger.way.isStill() && hasSettled(finger))
        stopHolding(touch.id());
}

void FingerTracker::release(const Touch &touch)
{
    const PointerPosition position = positionOf(touch);
    int index = indexOf(touch.id());
    if (index < 0) {
        wipe(touch);
        return;
    }
    if (m_stage == Held)
        stopHolding(touch.id()); // a quick dot
    if (m_stage == BoxSelecting) {
        m_stage = Ignored;
        selectBox(Qt::GestureFinished);
    }
    index = indexOf(touch.id());
    if (index < 0)
        return; // the click has opened a dialog, which ended the touch
    if (m_fingers[index].waits)
        startWriting(m_fingers[index]);
    // A lifted finger can no longer turn into a hand, and the pointer has to know that before its
    // release below.
    makeSure(m_fingers[index]);
    Finger lifted = m_fingers.takeAt(index);
    if (touch.id() == m_leader) {
        // With no leader left, handle() releases the mouse at m_lifted once its loop is through.
        m_leader = -1;
        m_lifted = position.global;
        if (m_stage == Drawing) {
            m_stage = Ignored;
            m_pointer.release(position);
        } else if (m_stage == Refused) {
            m_stage = Ignored;
            lifted.way.goTo(position.global);
            noticeSwipe(lifted.way);
        }
    }
    if (m_stage == Pinching) {
        m_stage = Ignored;
        emit ZelGesture::instance()->scaleEnded(m_target.widget());
    } else if (lifted.writes) {
        write(lifted, PointRelease, position);
    }
}

/** The first finger may draw, or do something together with the second one. */
void FingerTracker::startHolding()
{
    // Also called by takeBack() when a hand has gone, so there may be no finger left, or already
    // two for a gesture.
    m_stage = Idle;
    if (m_fingers.isEmpty())
        return;
    m_leader = m_fingers.first().id;
    m_stage = Held;
    m_isHeldLonger = false;
    m_holdTimer.start(HoldTime, this);
    if (m_fingers.size() > 1)
        startTwoFingers();
}

/** Of two fingers the first one draws, unless it only lies there with a hand. */
void FingerTracker::stopHolding(int id)
{
    if (id != m_leader && hands().role(m_leader) == HandTracker::LiesBeside) {
        // The leader has to stand first, since stopHolding() and press() take m_fingers.first()
        // for the drawing finger.
        std::swap(m_fingers[0], m_fingers[indexOf(id)]);
        m_leader = id;
    }
    if (id == m_leader)
        stopHolding();
}

void FingerTracker::stopHolding()
{
    m_holdTimer.stop();
    const Finger finger = m_fingers.first();
    m_pointer.setId(FingerContact + quint64(finger.id));
    m_pointer.setSure(finger.isSure);
    m_stage = m_pointer.press(finger.points.first()) ? Drawing : Refused;
    m_mouse.press(finger.way.start(), finger.way.time());
    // Point 0 was the press. The others were collected while the finger was held and are caught up
    // here, so the stroke loses nothing of its beginning.
    for (int i = 1; i < finger.points.size(); ++i) {
        m_pointer.move(finger.points[i]);
        m_mouse.move(finger.points[i].global, m_time);
    }
}

void FingerTracker::noticeSwipe(const ContactWay &finger) const
{
    const QPointF way = finger.last() - finger.start();
    // Within 300 ms, 90 pixels across and 40 down make a swipe, as 90 is at least 80 and at least
    // twice 40. With 50 down it is none. The direction is 1 to the right and -1 to the left.
    if (m_time - finger.time() <= SwipeTime && qAbs(way.x()) >= SwipeDistance && qAbs(way.x()) >= 2 * qAbs(way.y()))
        emit ZelGesture::instance()->swipeStart(m_target.widget(), Qt::Horizontal, way.x() > 0 ? 1 : -1, 0);
}

int FingerTracker::indexOf(int id) const
{
    const auto found = std::find_if(m_fingers.cbegin(), m_fingers.cend(), [id](const Finger &f) { return f.id == id; });
    return found == m_fingers.cend() ? -1 : int(found - m_fingers.cbegin());
}

// Contacts that turn out to be hands

/** Whether the first reports have passed, in which panels see a hand grow. */
bool FingerTracker::hasSettled(const Finger &finger) const
{
    // With sizes, a finger that has moved 12 pixels after 20 ms stays Held; its move at 45 ms or
    // later starts the stroke.
    return !m_tellsSizes || m_time - finger.way.time() >= StartTime;
}

void FingerTracker::makeSure(Finger &finger)
{
    finger.isSure = true;
    if (m_stage == Drawing && finger.id == m_leader)
        m_pointer.setSure(true);
}

void FingerTracker::leaveToHands()
{
    const QVector<Finger> fingers = m_fingers;
    for (const Finger &finger : fingers) {
        const int index = indexOf(finger.id); // what is taken back runs code of the host
        if (index < 0 || m_fingers[index].isSure || hands().role(finger.id) < HandTracker::PartOfHand)
            continue;
        // While the fingers are Ignored, a hand among them is dropped without a palm, so it does
        // not wipe.
        if (m_stage != Ignored)
            m_palms.insert(finger.id, {});
        takeBack(index);
    }
}

/** What it has begun never was: the others go on as if the hand had never been there. */
void FingerTracker::takeBack(int index)
{
    const int id = m_fingers[index].id;
    // The first two fingers carry a pinch or a box. A hand that came later is just removed, and
    // the gesture goes on.
    const bool isOfPair = index < 2 && (m_stage == Pinching || m_stage == BoxSelecting);
    if (isOfPair) {
        abandonFingers();
        index = indexOf(id);
        if (index < 0)
            return;
    }
    const Finger finger = m_fingers.takeAt(index);
    if (isOfPair) {
        startHolding();
    } else if (id == m_leader) {
        m_leader = -1;
        m_holdTimer.stop();
        if (m_stage == Drawing)
            m_pointer.takeBack();
        // cancel() releases beside the widget, so the hand clicks nothing.
        m_mouse.cancel(m_time);
        // Writers go on by themselves, and Ignored fingers must not start a gesture.
        if (m_stage != Writing && m_stage != Ignored)
            startHolding();
    }
    if (finger.writes) {
        write(finger, PointRelease, finger.position);
        deliverWriting();
    }
}

void FingerTracker::wipe(const Touch &touch)
{
    const auto palm = m_palms.find(touch.id());
    if (palm == m_palms.end())
        return;
    const bool lifts = touch.state() == Qt::TouchPointReleased;
    // hasWiped is set before wiping starts, so one palm starts one eraser even if the call leads
    // back here.
    if (hands().role(touch.id()) == HandTracker::WipingHand && !std::exchange(palm->hasWiped, true)) {
        startWiping(touch.id());
        if (!lifts)
            return;
    }
    // A copy, empty if the palm has gone meanwhile. A lift also removes the palm before its eraser
    // runs host code.
    const Palm now = lifts ? m_palms.take(touch.id()) : m_palms.value(touch.id());
    if (const std::shared_ptr<GesturePointer> eraser = now.eraser.lock())
        lifts ? eraser->release(positionOf(touch)) : eraser->move(positionOf(touch));
}

/** From where the hand set off. */
void FingerTracker::startWiping(int id)
{
    const std::weak_ptr<GesturePointer> eraser =
        GestureFilter::startPalm(m_target.widget(), FingerContact + quint64(id), hands().lastWay(id));
    // Looked up again because the call above may have led to m_palms being cleared. An eraser
    // without a palm would get no moves and no release, so it is abandoned.
    const auto palm = m_palms.find(id);
    if (palm != m_palms.end())
        palm->eraser = eraser;
    else if (const std::shared_ptr<GesturePointer> pointer = eraser.lock())
        pointer->abandon(); // wiping runs code of the host
}
