// Several fingers at once: they scale, select or write.

#include "ZelTouchSupport/fingertracker.h"

#include "ZelTouchSupport/gesturetarget.h"
#include "ZelTouchSupport/handtracker.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zeltouch.h"

#include <algorithm>
#include <utility>

namespace {
// Least width or height of the selection box, in global coordinates.
constexpr double BoxSize = 20.0;

double distance(const PointerPosition &a, const PointerPosition &b)
{
    return QLineF(a.global, b.global).length();
}
} // namespace

/** Two that mean nothing together don't disturb each other: the first one goes on. */
void FingerTracker::startTwoFingers()
{
    const PointerPosition first = m_fingers[0].position;
    const PointerPosition second = m_fingers[1].position;
    // Writing is what remains: the pinch is asked for first, at the middle between the fingers,
    // then the box at the first finger. Fingers at (100, 100) and (300, 200) ask for the pinch at
    // (200, 150). For writing only the grab counts here, as startWriting asks at each finger's own
    // start.
    Stage stage = Writing;
    if (m_target.mayStart(ZelGesture::Pinch, (first.global + second.global) / 2))
        stage = Pinching;
    else if (m_target.mayStart(ZelGesture::TwoFingerSelect, first.global))
        stage = BoxSelecting;
    else if (!m_target.hasGrabbed(ZelGesture::MultiWriting))
        return;
    m_holdTimer.stop();
    m_mouse.release(m_mouse.position(), m_time);
    if (m_fingers.size() < 2)
        return; // that click has opened a dialog, which ended the touch
    const bool wasRefused = std::exchange(m_stage, stage) == Refused;
    if (stage == Pinching) {
        // At least 1, as updateTwoFingers divides by both values.
        m_pinchStart = m_pinchLast = std::max(1.0, distance(first, second));
        emit ZelGesture::instance()->scaleAboutToStart(m_target.widget());
    } else if (stage == BoxSelecting) {
        selectBox(Qt::GestureStarted);
    } else {
        // A refused finger starts to write where it is now, not with the way since its press.
        if (wasRefused)
            m_fingers[0].points = {first};
        startWriting(m_fingers[0]);
        startWriting(m_fingers[1]);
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
        // Start 200, last 250 and now 300 give 1.5 for the whole pinch and 1.2 for this step.
        const double last = std::exchange(m_pinchLast, now);
        emit ZelGesture::instance()->painterScaleUpdated(m_target.widget(), now / m_pinchStart, now / last);
    }
}

// The two fingers are opposite corners, so m_fingers needs two entries. One long side is enough: a
// span of 5 by 25 counts as wide. With a third finger down the box is still reported, but with
// false as its last argument.
void FingerTracker::selectBox(Qt::GestureState state)
{
    const QPointF first = m_fingers[0].position.global;
    const QPointF second = m_fingers[1].position.global;
    const QPointF span = second - first;
    const bool wide = qAbs(span.x()) >= BoxSize || qAbs(span.y()) >= BoxSize;
    m_target.boxSelect(state, first, second, wide && m_fingers.size() == 2);
}

// Replays what the finger has done so far, its first point as the press and the others as moves.
// Its points must not be empty.
void FingerTracker::startWriting(Finger &finger)
{
    // Cleared even if the target refuses, so that startWaiting doesn't ask again for this finger.
    finger.waits = false;
    // Boards decide by the drawing gesture who may draw, so each finger asks for that as well.
    const QPointF start = finger.points.first().global;
    finger.writes = m_target.mayStart(ZelGesture::MultiWriting, start) && m_target.mayStart(ZelGesture::Drawing, start);
    if (!finger.writes)
        return;
    write(finger, PointPress, finger.points.first());
    for (int i = 1; i < finger.points.size(); ++i)
        write(finger, PointMove, finger.points[i]);
}

/** Those that have come while others wrote. */
void FingerTracker::startWaiting()
{
    // A finger that has not settled, or lies beside a hand, keeps waiting and is looked at again
    // with the next call.
    for (Finger &finger : m_fingers) {
        const bool liesBeside = ZelTouch::instance()->hands().role(finger.id) == HandTracker::LiesBeside;
        if (finger.waits && hasSettled(finger) && !liesBeside)
            startWriting(finger);
    }
}

// Only queues the point; deliverWriting hands over the queue.
void FingerTracker::write(const Finger &finger, PointStatus status, const PointerPosition &position)
{
    ZelXGesturePoint point(FingerContact + quint64(finger.id), position.pos, position.global, 1.0, GesturePen, status,
                           PriorityNone);
    point.setDeviceType(ZelXGesturePoint::Finger);
    point.setIsConfirmed(finger.isSure);
    m_written.append(point);
}

void FingerTracker::deliverWriting()
{
    if (m_written.isEmpty())
        return;
    // The state belongs to the whole batch, not to one finger: when one of two writing fingers
    // stops, the batch is still an update.
    const bool goesOn = std::any_of(m_fingers.cbegin(), m_fingers.cend(), [](const Finger &f) { return f.writes; });
    const Qt::GestureState state =
        m_writingStarted ? (goesOn ? Qt::GestureUpdated : Qt::GestureFinished) : Qt::GestureStarted;
    m_writingStarted = goesOn;
    // Both members are up to date before the target is called, so points that come in during the
    // call go into a fresh list.
    m_target.write(state, std::exchange(m_written, {}));
}
