#include "ZelTouchSupport/handtracker.h"

#include "ZelTouchSupport/gesturefilter.h"

#include <QLineF>
#include <QScreen>
#include <QWidget>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
// In millimetres.
constexpr double HandSize = 30.0;   // a flat finger is up to 25 long
constexpr double HandReach = 150.0; // from the heel to the tip of a bent finger
constexpr double RestingWay = 15.0; // it slides a little with the writing

constexpr double UsualDensity = 2.0; // pixels for each millimetre
constexpr double SmallestScreen = 200.0;

constexpr ulong LandingTime = 100;  // ms between the first and the last contact of a hand
constexpr qint64 StylusTime = 1000; // ms that a stylus stays near without a sign of it

/** Systems make up 96 or 100 dots per inch for a screen that doesn't tell its size. Some tell only its proportions. */
bool knowsItsSize(const QScreen &screen)
{
    const QSizeF size = screen.physicalSize();
    const int dots = qRound(screen.physicalDotsPerInch() * screen.devicePixelRatio());
    return std::hypot(size.width(), size.height()) > SmallestScreen && dots != 96 && dots != 100;
}
} // namespace

double HandTracker::pixels(double millimetres) const
{
    const QScreen *screen = m_target.widget()->screen();
    const bool isKnown = screen && knowsItsSize(*screen);
    return millimetres * (isKnown ? screen->physicalDotsPerInch() / 25.4 : UsualDensity);
}

bool HandTracker::isHand(const QTouchEvent::TouchPoint &touch) const
{
    const QSizeF size = touch.ellipseDiameters();
    return std::max(size.width(), size.height()) >= pixels(HandSize);
}

bool HandTracker::isBeside(QPointF global, QPointF otherGlobal) const
{
    return QLineF(global, otherGlobal).length() < pixels(HandReach);
}

bool HandTracker::hasWiped(const Hand &hand) const
{
    return !hand.palm.expired() && hand.way.length() > pixels(RestingWay);
}

bool HandTracker::isPartOfHand(const ContactWay &finger) const
{
    return std::any_of(m_hands.cbegin(), m_hands.cend(), [&](const Hand &hand) {
        if (hand.palm.expired() || !isBeside(hand.way.last(), finger.last()))
            return false;
        const ulong apart = std::max(hand.way.time(), finger.time()) - std::min(hand.way.time(), finger.time());
        return hasWiped(hand) || (finger.isStill() ? apart < LandingTime : finger.length() < 2 * hand.way.length());
    });
}

void HandTracker::add(int id, const ContactWay &way, const QVector<PointerPosition> &points)
{
    const auto isSameHand = [&](const Hand &other) { return isBeside(other.way.last(), way.last()); };
    const bool isStylusNear = m_stylusSeen.isValid() && !m_stylusSeen.hasExpired(StylusTime);
    const bool rests =
        (isStylusNear && isBeside(m_stylus, way.last())) || std::any_of(m_hands.cbegin(), m_hands.cend(), isSameHand);
    addResting(id, way);
    if (rests)
        return;
    const std::weak_ptr<GesturePointer> palm =
        GestureFilter::startPalm(m_target.widget(), FingerContact + quint64(id), points.first());
    if (Hand *hand = find(id)) // wiping runs code of the host, after which it may be gone
        hand->palm = palm;
    for (int i = 1; i < points.size(); ++i)
        move(id, points[i]);
}

void HandTracker::move(int id, const PointerPosition &position)
{
    Hand *hand = find(id);
    if (!hand)
        return;
    hand->way.goTo(position.global);
    if (const std::shared_ptr<GesturePointer> palm = hand->palm.lock())
        palm->move(position);
}

void HandTracker::release(int id, const PointerPosition &position)
{
    const auto palms = putToRest([id](const Hand &hand) { return hand.id == id; });
    m_hands.erase(std::remove_if(m_hands.begin(), m_hands.end(), [id](const Hand &hand) { return hand.id == id; }),
                  m_hands.end());
    for (const auto &palm : palms)
        palm->release(position);
}

void HandTracker::noticeWriting(QPointF global)
{
    const auto lies = [&](const Hand &hand) { return !hasWiped(hand) && isBeside(hand.way.last(), global); };
    for (const auto &palm : putToRest(lies))
        palm->takeBack();
}

void HandTracker::noticeStylus(QPointF global)
{
    m_stylus = global;
    m_stylusSeen.start();
    noticeWriting(global);
}

void HandTracker::abandon()
{
    for (const auto &palm : putToRest([](const Hand &) { return true; }))
        palm->abandon();
}

HandTracker::Hand *HandTracker::find(int id)
{
    const auto found = std::find_if(m_hands.begin(), m_hands.end(), [id](const Hand &hand) { return hand.id == id; });
    return found == m_hands.end() ? nullptr : &*found;
}

template <typename Choice>
std::vector<std::shared_ptr<GesturePointer>> HandTracker::putToRest(Choice isChosen)
{
    std::vector<std::shared_ptr<GesturePointer>> palms;
    for (Hand &hand : m_hands) {
        const std::shared_ptr<GesturePointer> palm = isChosen(hand) ? std::exchange(hand.palm, {}).lock() : nullptr;
        if (palm)
            palms.push_back(palm);
    }
    return palms;
}
