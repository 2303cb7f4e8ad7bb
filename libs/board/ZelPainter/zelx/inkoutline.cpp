#include "zelx/inkoutline.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

/** Of a whole line: one from outside may be thousands of times millions of units long. */
constexpr int mostSteps = 250000;
/** One after the other they would cut off a gentle bend. */
constexpr int mostLeftOut = 4;
/** Between two corners of a round end, in radians. A pen may claim any width. */
constexpr double finestArc = 0.05;
/** More for each step, as every one of them may have such ends. */
constexpr double finestArcPerStep = 3e-6;

/** Where the pen is, and half of its width there. */
struct Step
{
    QPointF place;
    double reach;
};

double cross(const QPointF &a, const QPointF &b)
{
    return a.x() * b.y() - a.y() * b.x();
}

double length(const QPointF &way)
{
    return std::sqrt(QPointF::dotProduct(way, way));
}

/** Whether nobody would see that a step is missing. */
bool isNeedless(const Step &step, const Step &before, const Step &after, double tolerance)
{
    const QPointF way = after.place - before.place;
    const QPointF part = step.place - before.place;
    const double along = QPointF::dotProduct(part, way);
    const double squared = QPointF::dotProduct(way, way);
    const double beside = cross(part, way);
    // Without the step a way there and back would have no length.
    if (squared == 0 || along < 0 || along > squared || beside * beside > tolerance * tolerance * squared)
        return false;
    return step.reach == after.reach ||
           std::abs(before.reach + along / squared * (after.reach - before.reach) - step.reach) <= tolerance;
}

class Walk
{
public:
    Walk(const QVector<InkPiece> &pieces, double tolerance)
        : m_tolerance(tolerance)
    {
        m_steps.reserve(2 * pieces.size());
        m_end = pieces.first().way.start;
        m_steps.append({m_end, pieces.first().startWidth / 2});
        const int most = std::max(mostSteps / pieces.size(), 1);
        for (const InkPiece &piece : pieces)
            follow(piece, most);
    }

    const QVector<Step> &steps() const { return m_steps; }

private:
    void follow(const InkPiece &piece, int most)
    {
        const auto &[start, control, end] = piece.way;
        if (start != m_end)
            add({start, piece.startWidth / 2});
        m_end = end;
        const bool isStraight = control == start || control == end;
        const double bend = isStraight ? 0 : length(start - 2 * control + end);
        const int count = int(std::clamp(std::ceil(std::sqrt(bend / (4 * m_tolerance))), 1.0, double(most)));
        for (int i = 1; i < count; ++i) {
            const double t = double(i) / count;
            const double u = 1 - t;
            add({u * u * start + 2 * u * t * control + t * t * end, (u * piece.startWidth + t * piece.endWidth) / 2});
        }
        add({end, piece.endWidth / 2});
    }

    void add(const Step &step)
    {
        const int size = m_steps.size();
        if (size > 1 && m_leftOut < mostLeftOut &&
            isNeedless(m_steps.at(size - 1), m_steps.at(size - 2), step, m_tolerance / 2)) {
            m_steps.last() = step;
            ++m_leftOut;
            return;
        }
        // The pen covers there already what it would cover here.
        const Step &last = m_steps.last();
        if (length(step.place - last.place) <= last.reach - step.reach + m_tolerance / 8)
            return;
        m_steps.append(step);
        m_leftOut = 0;
    }

    double m_tolerance;
    QPointF m_end;
    int m_leftOut = 0;
    QVector<Step> m_steps;
};

/** Goes along both sides of the line at once. */
class Sides
{
public:
    Sides(const QVector<Step> &steps, double tolerance);

    QVector<QVector2D> outline;

private:
    using Side = QVector<QVector2D>;
    enum Hand { Right = -1, Left = 1 };

    /** The way from one step to the next. */
    struct Way
    {
        Way(const Step &from, const Step &to)
            : length(::length(to.place - from.place))
            , along((to.place - from.place) / length)
            , lean(std::clamp((from.reach - to.reach) / length, -1.0, 1.0))
            , hold(std::sqrt(1 - lean * lean))
        {}

        /** From the middle of the line to its side. That leans forward where the line gets thinner. */
        QPointF side(Hand hand) const { return lean * along + hand * hold * QPointF(-along.y(), along.x()); }

        double length;
        QPointF along;
        double lean;
        double hold;
    };

    void addJoint(Side &side, Hand hand, const Way &from, const Way &to, const Step &step) const;
    void addArc(Side &side, const Step &step, QPointF from, double angle) const;
    static void addCorner(Side &side, const QPointF &corner) { side.append(QVector2D(corner)); }

    double m_tolerance;
    double m_finestArc;
};

Sides::Sides(const QVector<Step> &steps, double tolerance)
    : m_tolerance(tolerance)
    , m_finestArc(std::max(finestArc, finestArcPerStep * steps.size()))
{
    const Step &first = steps.first();
    if (steps.size() == 1) {
        addArc(outline, first, QPointF(1, 0), -2 * M_PI);
        return;
    }
    Side right;
    outline.reserve(2 * steps.size() + 32);
    right.reserve(steps.size() + 16);
    const Way start(first, steps.at(1));
    Way way = start;
    for (int i = 1; i + 1 < steps.size(); ++i) {
        const Way next(steps.at(i), steps.at(i + 1));
        addJoint(outline, Left, way, next, steps.at(i));
        addJoint(right, Right, way, next, steps.at(i));
        way = next;
    }
    addArc(outline, steps.last(), way.side(Left), -M_PI + 2 * std::asin(way.lean));
    std::copy(right.crbegin(), right.crend(), std::back_inserter(outline));
    addArc(outline, first, start.side(Right), -M_PI - 2 * std::asin(start.lean));
    outline.squeeze();
}

void Sides::addJoint(Side &side, Hand hand, const Way &from, const Way &to, const Step &step) const
{
    const QPointF before = from.side(hand);
    const QPointF after = to.side(hand);
    const double closeness = QPointF::dotProduct(before, after);
    const QPointF corner = step.place + step.reach / (1 + closeness) * (before + after);
    const double bend = cross(from.along, to.along);
    const bool isSlight = closeness > 0 && step.reach * (1 - closeness) <= 4 * m_tolerance;
    // The sides alone wouldn't tell a half turn from none.
    const double opening = isSlight ? to.lean - from.lean - hand * bend
                                    : std::asin(to.lean) - std::asin(from.lean) -
                                          hand * std::atan2(bend, QPointF::dotProduct(from.along, to.along));
    const double room = std::min(from.length * from.hold, to.length * to.hold);
    if (opening >= 0 ? isSlight : 4 * step.reach * step.reach * (1 - closeness) < room * room * (1 + closeness)) {
        addCorner(side, corner);
    } else if (opening >= 0) {
        addArc(side, step, before, -hand * opening);
    } else {
        // The bend is tighter than the pen is wide: the side would run backwards.
        addCorner(side, step.place + step.reach * before);
        addCorner(side, step.place);
        addCorner(side, step.place + step.reach * after);
    }
}

void Sides::addArc(Side &side, const Step &step, QPointF from, double angle) const
{
    // Round also where it is narrower than a pixel: every bit of ink counts there.
    const double finest = std::max(std::min(2 * std::sqrt(2 * m_tolerance / step.reach), M_PI_4), m_finestArc);
    const int count = std::max(int(std::ceil(std::abs(angle) / finest)), 1);
    const double sine = std::sin(angle / count);
    const double cosine = std::cos(angle / count);
    addCorner(side, step.place + step.reach * from);
    for (int i = 0; i < count; ++i) {
        from = QPointF(cosine * from.x() - sine * from.y(), sine * from.x() + cosine * from.y());
        addCorner(side, step.place + step.reach * from);
    }
}

/** Of a quadratic curve along one axis. */
double highest(double start, double control, double end)
{
    const double higherEnd = std::max(start, end);
    if (control <= higherEnd)
        return higherEnd;
    return start + (control - start) * (control - start) / (2 * control - start - end);
}

double lowest(double start, double control, double end)
{
    return -highest(-start, -control, -end);
}

} // namespace

QVector<QVector2D> inkOutline(const QVector<InkPiece> &pieces, double tolerance)
{
    if (pieces.isEmpty())
        return {};
    return Sides(Walk(pieces, tolerance).steps(), tolerance).outline;
}

QRectF inkRect(const QVector<InkPiece> &pieces)
{
    if (pieces.isEmpty())
        return {};
    QPointF topLeft = pieces.first().way.start;
    QPointF bottomRight = topLeft;
    for (const InkPiece &piece : pieces) {
        const auto &[start, control, end] = piece.way;
        // The sides of a piece that gets thinner are curves, too.
        const double first = piece.startWidth / 2;
        const double last = piece.endWidth / 2;
        const QPointF reach[] = {{first, first}, QPointF(first + last, first + last) / 2, {last, last}};
        const QPointF before[] = {start - reach[0], control - reach[1], end - reach[2]};
        const QPointF behind[] = {start + reach[0], control + reach[1], end + reach[2]};
        topLeft.rx() = std::min(topLeft.x(), lowest(before[0].x(), before[1].x(), before[2].x()));
        topLeft.ry() = std::min(topLeft.y(), lowest(before[0].y(), before[1].y(), before[2].y()));
        bottomRight.rx() = std::max(bottomRight.x(), highest(behind[0].x(), behind[1].x(), behind[2].x()));
        bottomRight.ry() = std::max(bottomRight.y(), highest(behind[0].y(), behind[1].y(), behind[2].y()));
    }
    return QRectF(topLeft, bottomRight);
}
