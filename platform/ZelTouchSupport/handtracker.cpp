#include "ZelTouchSupport/handtracker.h"

#include <QLineF>
#include <QScreen>
#include <QWindow>

#include <algorithm>
#include <cmath>

namespace {
// In millimetres.
constexpr double HandSize = 30.0;   // a flat finger is up to 25 long
constexpr double HandReach = 170.0; // from the middle of a hand to the fingertips beside it
constexpr double EdgeReach = 45.0;  // nearer contacts are other places of the same palm
constexpr double WipingWay = 15.0;  // a hand slides a little before somebody writes
constexpr double OwnWay = 7.5;      // by which a finger differs from a hand for certain

constexpr double UsualDensity = 2.0; // pixels for each millimetre
constexpr double SmallestScreen = 200.0;

// In ms.
constexpr ulong LandingTime = 100; // between the first and the last contact of a hand, and between their lifting
constexpr ulong ShowTime = 45;     // until most hands have grown
constexpr ulong GrowTime = 200;    // until a contact that is no hand stays a finger
constexpr ulong DotTime = 200;     // what lies longer beside a hand without moving is no dot
constexpr ulong MemoryTime = 1000;
constexpr ulong ReportTime = 20; // between two reports of a contact that moves
constexpr ulong StepTime = 10;

constexpr double Growth = 1.2; // while a hand grows by more, its middle moves by itself

/** Systems make up 96 or 100 dots per inch for a screen that doesn't tell its size. Some tell only its proportions. */
bool knowsItsSize(const QScreen &screen)
{
    const QSizeF size = screen.physicalSize();
    const int dots = qRound(screen.physicalDotsPerInch() * screen.devicePixelRatio());
    return std::hypot(size.width(), size.height()) > SmallestScreen && dots != 96 && dots != 100;
}

double distance(QPointF a, QPointF b)
{
    return QLineF(a, b).length();
}
} // namespace

/** Panels report one contact after the other, and nothing of those that lie still. */
QPointF HandTracker::Contact::at(ulong time) const
{
    const auto next = std::upper_bound(places.cbegin(), places.cend(), time,
                                       [](ulong time, const Place &place) { return time < place.time; });
    if (next == places.cbegin())
        return next->point;
    const Place &last = *(next - 1);
    if (next == places.cend())
        return last.point;
    const ulong start = std::max(last.time, next->time - std::min(next->time, ReportTime));
    return time <= start ? last.point
                         : last.point + (next->point - last.point) * double(time - start) / double(next->time - start);
}

void HandTracker::handle(const QWindow &window, const QTouchEvent &event)
{
    m_now = event.timestamp();
    setScreen(window);
    const bool isOver = event.type() == QEvent::TouchCancel;
    forgetOld(window, isOver || event.type() == QEvent::TouchBegin);
    if (isOver)
        return;
    const QList<QTouchEvent::TouchPoint> touches = event.touchPoints();
    for (const QTouchEvent::TouchPoint &touch : touches) {
        if (touch.state() == Qt::TouchPointPressed) {
            Contact contact;
            contact.id = touch.id();
            contact.window = &window;
            contact.way = ContactWay(touch.screenPos(), m_now);
            m_contacts.push_back(contact);
        }
        const int index = indexOf(touch.id());
        if (index >= 0 && touch.state() != Qt::TouchPointStationary)
            follow(m_contacts[index], touch);
    }
    judge();
}

void HandTracker::noticeStylus(const QWindow &window, std::optional<QPointF> global)
{
    m_stylus = global;
    setScreen(window);
    judge();
}

HandTracker::Role HandTracker::role(int id) const
{
    const int index = indexOf(id);
    return index < 0 ? Finger : m_contacts[index].role;
}

QVector<QPointF> HandTracker::lastWay(int id) const
{
    QVector<QPointF> points;
    const int index = indexOf(id);
    if (index >= 0) {
        for (const Place &place : m_contacts[index].places)
            points.append(place.point);
    }
    return points;
}

void HandTracker::setScreen(const QWindow &window)
{
    const QScreen *screen = window.screen();
    m_density = screen && knowsItsSize(*screen) ? screen->physicalDotsPerInch() / 25.4 : UsualDensity;
}

/** The fingertips of a hand leave a little later than its palm. */
void HandTracker::forgetOld(const QWindow &window, bool isNewTouch)
{
    const auto isOld = [&](const Contact &contact) {
        return contact.lifted ? m_now - *contact.lifted > LandingTime : isNewTouch && contact.window == &window;
    };
    m_contacts.erase(std::remove_if(m_contacts.begin(), m_contacts.end(), isOld), m_contacts.end());
}

void HandTracker::follow(Contact &contact, const QTouchEvent::TouchPoint &touch)
{
    contact.way.goTo(touch.screenPos());
    std::vector<Place> &places = contact.places;
    // Where it has been since then, even if the report is older.
    const auto isRecent = [this](const Place &place) { return place.time + MemoryTime >= m_now; };
    const auto recent = std::find_if(places.begin(), places.end(), isRecent);
    if (recent != places.begin())
        places.erase(places.begin(), recent - 1);
    places.push_back({m_now, touch.screenPos()});
    if (touch.state() == Qt::TouchPointReleased) {
        contact.lifted = m_now;
        return;
    }
    const QSizeF size = touch.ellipseDiameters();
    contact.size = std::max(size.width(), size.height());
    if (contact.size >= contact.fullSize * Growth) {
        contact.fullSize = contact.size;
        contact.grown = m_now;
    }
    if (contact.role < LyingHand && contact.role != Writer && contact.size >= pixels(HandSize))
        contact.role = LyingHand;
}

void HandTracker::judge()
{
    for (Contact &contact : m_contacts) {
        if (contact.role == Finger || contact.role == LiesBeside)
            contact.role = fingerRole(contact);
    }
    for (Contact &contact : m_contacts) {
        if (contact.role == RestingHand && role(contact.writer) == PartOfHand)
            contact.role = LyingHand; // nobody writes there
        if (contact.role == LyingHand && !contact.lifted)
            judgeHand(contact);
    }
}

// Fingers

HandTracker::Role HandTracker::fingerRole(const Contact &finger) const
{
    const bool hasMoved = !finger.way.isStill();
    bool isClear = hasMoved;
    for (const Contact &hand : m_contacts) {
        if (hand.role < LyingHand || !isBeside(finger, hand))
            continue;
        const Likeness likeness = compare(finger, hand);
        if (likeness == Alike && belongsTo(finger, hand))
            return hasMoved || finger.lifted ? PartOfHand : LiesBeside;
        isClear = isClear && likeness != Unclear && finger.way.length() >= pixels(WipingWay);
    }
    isClear = isClear && m_now - finger.way.time() >= GrowTime && !isOfFlatHand(finger);
    return finger.lifted || isClear ? Writer : Finger;
}

/**
 * Of what has done the same as the hand so far. A single fingertip that came with it may write with the palm down, and
 * panels tell the same of a hand that wipes: a lost line would be worse than a wipe that has to be repeated.
 */
bool HandTracker::belongsTo(const Contact &finger, const Contact &hand) const
{
    const bool isStill = finger.way.isStill();
    if (isEdge(finger, hand) || (hand.role == WipingHand && !isStill))
        return true;
    const bool isDot = isStill && finger.lifted && *finger.lifted - finger.way.time() < DotTime;
    if (!isDot && isOfFlatHand(finger))
        return true;
    if (!cameWith(finger, hand))
        return false;
    const bool restsBesideOther = hand.role == RestingHand && hand.writer != finger.id;
    return (isStill && !isDot) || restsBesideOther || hasOtherFingertip(hand, finger);
}

/** Its fingertips may be reported long before the palm. They come together and keep their distance to each other. */
bool HandTracker::isOfFlatHand(const Contact &finger) const
{
    return std::count_if(m_contacts.cbegin(), m_contacts.cend(), [&](const Contact &other) {
               return &other != &finger && other.role < LyingHand && isBeside(other, finger) &&
                      cameWith(other, finger) && compare(other, finger) != Different;
           }) >= 2;
}

bool HandTracker::hasOtherFingertip(const Contact &hand, const Contact &finger) const
{
    return std::any_of(m_contacts.cbegin(), m_contacts.cend(), [&](const Contact &other) {
        return &other != &finger && other.role < LyingHand && other.role != Writer && isBeside(other, hand) &&
               !isEdge(other, hand) && cameWith(other, hand) && compare(other, hand) != Different;
    });
}

/** The ways of both, step by step since both were there: their lengths alone would take letters for a sliding palm. */
HandTracker::Likeness HandTracker::compare(const Contact &finger, const Contact &hand) const
{
    const ulong start = std::max({finger.way.time(), hand.grown, m_now - std::min(m_now, MemoryTime)});
    const ulong reported = m_now - std::min(m_now, ReportTime);
    const ulong end = std::max(start, std::min(finger.lifted.value_or(reported), hand.lifted.value_or(m_now)));
    const QPointF fingerStart = finger.at(start);
    const QPointF handStart = hand.at(start);
    double handWay = 0;
    double change = 0;
    for (ulong time = start;; time = std::min(time + StepTime, end)) {
        const QPointF handStep = hand.at(time) - handStart;
        handWay = std::max(handWay, distance({}, handStep));
        change = std::max(change, distance(finger.at(time) - fingerStart, handStep));
        if (time == end)
            break;
    }
    const bool handLies = handWay < ContactWay::Trembling;
    if (handLies ? finger.way.isStill() : change < handWay / 3)
        return Alike;
    return change < pixels(OwnWay) ? Unclear : Different;
}

bool HandTracker::cameWith(const Contact &finger, const Contact &hand)
{
    return std::max(finger.way.time(), hand.way.time()) - std::min(finger.way.time(), hand.way.time()) < LandingTime;
}

bool HandTracker::isBeside(const Contact &finger, const Contact &hand) const
{
    return distance(finger.way.last(), hand.way.last()) < pixels(HandReach);
}

bool HandTracker::isEdge(const Contact &finger, const Contact &hand) const
{
    return distance(finger.way.last(), hand.way.last()) < pixels(EdgeReach);
}

// Hands

void HandTracker::judgeHand(Contact &hand)
{
    if (m_stylus && distance(*m_stylus, hand.way.last()) < pixels(HandReach)) {
        hand.role = RestingHand;
        return;
    }
    bool mayBeWriting = false;
    for (const Contact &finger : m_contacts) {
        const bool wasBefore = finger.lifted && *finger.lifted < hand.way.time();
        if (finger.role >= PartOfHand || wasBefore || !isBeside(finger, hand))
            continue;
        if (writesBeside(finger, hand)) {
            hand.role = RestingHand;
            hand.writer = finger.id;
            return;
        }
        const bool isNew = m_now - finger.way.time() < GrowTime;
        mayBeWriting = mayBeWriting || (finger.role != Writer && (isNew || !finger.way.isStill()));
    }
    if (hasSetOff(hand) && !mayBeWriting)
        hand.role = WipingHand;
}

bool HandTracker::writesBeside(const Contact &finger, const Contact &hand) const
{
    const bool hasMoved = !finger.way.isStill();
    const bool mayBelong = isEdge(finger, hand) || cameWith(finger, hand);
    if (finger.role == Writer)
        return hasMoved || !mayBelong;
    return hasMoved && m_now - finger.way.time() >= ShowTime &&
           ((!mayBelong && !isOfFlatHand(finger)) || compare(finger, hand) == Different);
}

/** Whether it has gone far enough within the last second. Its middle also moves when it is laid down or rolls off. */
bool HandTracker::hasSetOff(const Contact &hand) const
{
    const double enough = pixels(WipingWay) + (hand.fullSize - hand.size) / 2;
    return std::any_of(hand.places.cbegin(), hand.places.cend(), [&](const Place &place) {
        return place.time >= hand.grown && distance(place.point, hand.way.last()) >= enough;
    });
}

int HandTracker::indexOf(int id) const
{
    // Ids come again, so the last one counts.
    const auto found =
        std::find_if(m_contacts.crbegin(), m_contacts.crend(), [id](const Contact &c) { return c.id == id; });
    return int(m_contacts.crend() - found) - 1;
}
