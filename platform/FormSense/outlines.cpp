/*
 * Lays a rectangle, a triangle and an ellipse through the ink of a drawing and rates how well each
 * explains it. Rectangle and triangle start from a rough guess, then repeatedly give the pixels to
 * their nearest sides and move the sides through them. The ellipse comes from the moments of the
 * area inside the hull, and its radii are then corrected by the ink. The work happens in the
 * constructors and ends in a Match, which yields the misfit. While the misfit is empty, corners or
 * radii may be half-finished.
 */
#include "FormSense/outlines.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace FormSensing {

namespace {

/** Ink this near to an outline belongs to it, in units. */
const double Band = 0.06;
// In pixels. It takes over when the unit is below 50, as 0.06 * 50 = 3, and is also the smallest
// short radius an ellipse may have.
const double NarrowestBand = 3;
/** An outline fits when this share of its length has ink in the band ... */
const double LeastCovered = 0.88;
/** ... and at most this share of the ink lies outside. */
const double MostStray = 0.12;
/** The root mean square distance of the ink from an ellipse, in units. */
const double EllipseDeviation = 0.035;
/** The highest share of the radius that any of these waves around an ellipse may have. */
const double Corners = 0.04;
// Slower waves are ignored: an outline that bulges four times around still passes.
const int FirstCornerWave = 5;
const int LastCornerWave = 12;

const int fittingSteps = 6;
/** Ink in this share of a side at each end says nothing about its direction. */
const double cornerShare = 0.12;
const int piecesOfSide = 30;
const int directions = 72;
const double penRadius = 1;

/** Counts the ink along an outline, which consists of pieces of these lengths. */
class Match
{
public:
    Match(const QVector<double> &lengths, double unit)
        : m_lengths(lengths)
        , m_touched(lengths.size(), false)
        , m_unit(unit)
        , m_band(qMax(NarrowestBand, Band * unit))
    {}

    void add(int piece, double distance)
    {
        // Counted before the band is checked, so that ink outside it shows up as stray.
        ++m_ink;
        if (std::abs(distance) > m_band)
            return;
        ++m_inBand;
        m_squares += distance * distance;
        m_touched[piece] = true;
    }

    // Only ink in the band counts. Without any the result is 1, which avoids a division by zero
    // and exceeds EllipseDeviation.
    double deviation() const { return m_inBand ? std::sqrt(m_squares / m_inBand) / m_unit : 1; }

    // Of 1000 pixels, 100 outside the band make a stray of 0.1; with a deviation of 0.02 the
    // misfit is 0.02 + 0.01 = 0.03. Without ink stray is 1 and the outline is rejected.
    Misfit misfit() const
    {
        double covered = 0, whole = 0;
        for (int i = 0; i < m_lengths.size(); ++i) {
            whole += m_lengths[i];
            covered += m_touched[i] ? m_lengths[i] : 0;
        }
        const double stray = 1 - double(m_inBand) / qMax(1, m_ink);
        if (covered < LeastCovered * whole || stray > MostStray)
            return std::nullopt;
        return deviation() + stray / 10;
    }

private:
    QVector<double> m_lengths;
    QVector<bool> m_touched;
    double m_unit;
    double m_band;
    int m_ink = 0;
    int m_inBand = 0;
    double m_squares = 0;
};

/** Where a point lies beside the sides of a polygon. */
struct Place
{
    int side = 0;
    /** Along the side, from 0 to 1. */
    double share = 0;
    double distance = 0;
};

// Projects the point onto each side, held between its ends, and keeps the nearest; on a tie the
// earlier side wins. For the side from (0, 0) to (10, 0) and the point (4, 3) the share is 40 /
// 100 = 0.4 and the distance 3.
Place placeAt(const QVector<QPointF> &corners, QPointF point)
{
    Place nearest;
    // Holds the square of the distance until the loop is over, which saves a root per side.
    nearest.distance = std::numeric_limits<double>::max();
    for (int i = 0; i < corners.size(); ++i) {
        const QPointF side = corners[(i + 1) % corners.size()] - corners[i];
        const QPointF offset = point - corners[i];
        const double share = qBound(0.0, dot(offset, side) / qMax(1e-9, dot(side, side)), 1.0);
        const QPointF away = offset - side * share;
        const double square = dot(away, away);
        if (square < nearest.distance)
            nearest = {i, share, square};
    }
    nearest.distance = std::sqrt(nearest.distance);
    return nearest;
}

Misfit polygonMisfit(const Ink &ink, const QVector<QPointF> &corners, double unit)
{
    // Each piece carries the length of its whole side. Only the ratio of covered to whole length
    // matters, so the factor of 30 cancels out.
    QVector<double> lengths;
    for (int i = 0; i < corners.size(); ++i) {
        const QPointF side = corners[(i + 1) % corners.size()] - corners[i];
        lengths += QVector<double>(piecesOfSide, std::hypot(side.x(), side.y()));
    }
    Match match(lengths, unit);
    for (const QPointF &pixel : ink.pixels) {
        const Place place = placeAt(corners, pixel);
        // A share of 1 would give piece 30, which is the next side's or past the end, so 29 is the
        // limit. Side 2 at share 0.5 is piece 60 + 15 = 75.
        match.add(place.side * piecesOfSide + qMin(piecesOfSide - 1, int(place.share * piecesOfSide)), place.distance);
    }
    return match.misfit();
}

/** Middle and spread of some points. */
struct Moments
{
    double weight = 0;
    QPointF sum;
    double xx = 0, xy = 0, yy = 0;

    void add(QPointF point)
    {
        weight += 1;
        sum += point;
        xx += point.x() * point.x();
        xy += point.x() * point.y();
        yy += point.y() * point.y();
    }

    QPointF middle() const { return sum / weight; }

    // The points (0, 0), (1, 1) and (2, 2) have xx = 5, which becomes 5 - 3 * 1 * 1 = 2. The sum
    // is cleared, so middle() must be taken from the uncentred moments.
    Moments centred() const
    {
        const QPointF m = middle();
        return {weight, QPointF(), xx - weight * m.x() * m.x(), xy - weight * m.x() * m.y(),
                yy - weight * m.y() * m.y()};
    }

    /** In which the points spread most. */
    QPointF mainDirection() const
    {
        // Needs centred sums. With xx = yy = xy = 2 the angle is atan2(4, 0) / 2, or 45 degrees.
        // It stays within a quarter turn of the x axis, so the direction may run against the side.
        const double angle = std::atan2(2 * xy, xx - yy) / 2;
        return QPointF(std::cos(angle), std::sin(angle));
    }
};

/** The ink of each side. */
QVector<Moments> sideMoments(const Ink &ink, const QVector<QPointF> &corners)
{
    QVector<Moments> sides(corners.size());
    for (const QPointF &pixel : ink.pixels) {
        const Place place = placeAt(corners, pixel);
        // placeAt() gives ink beyond an end the share 0 or 1, so that is dropped too.
        if (place.share > cornerShare && place.share < 1 - cornerShare)
            sides[place.side].add(pixel);
    }
    return sides;
}

// Must hold before middle() is called on the sides, which divides by the weight.
bool hasInkOnEachSide(const QVector<Moments> &sides)
{
    return std::all_of(sides.begin(), sides.end(), [](const Moments &side) { return side.weight >= 3; });
}

/** The corners of the largest triangle in a convex polygon. */
QVector<QPointF> largestTriangle(const QVector<QPointF> &hull)
{
    QVector<QPointF> best;
    double bestArea = 0;
    const int n = hull.size();
    for (int a = 0; a < n; ++a) {
        // In a convex polygon the farthest corner c only moves forward as b does, so it isn't
        // reset for each b. Fewer than three corners, or corners on one line, leave the result
        // empty.
        int c = a + 2;
        for (int b = a + 1; b < n - 1; ++b) {
            const QPointF base = hull[b] - hull[a];
            const auto area = [&](int corner) { return std::abs(cross(base, hull[corner] - hull[a])); };
            c = qMax(c, b + 1);
            while (c + 1 < n && area(c + 1) >= area(c))
                ++c;
            if (area(c) > bestArea) {
                bestArea = area(c);
                best = {hull[a], hull[b], hull[c]};
            }
        }
    }
    return best;
}

} // namespace

RectangleFit::RectangleFit(const Ink &ink, const TurnedBox &box, double unit)
{
    // Side i runs from corner i to the next: 0 is the top, 1 the right, 2 the bottom, 3 the left.
    // The loop below relies on this order.
    const auto build = [this](QPointF along, double left, double right, double top, double bottom) {
        const QPointF aside = across(along);
        corners = {along * left + aside * top, along * right + aside * top, along * right + aside * bottom,
                   along * left + aside * bottom};
    };
    const double u = dot(box.middle, box.direction), v = dot(box.middle, across(box.direction));
    // With u = 50 and a length of 102, left is 50 - 51 + 1 = 0 and right is 50 + 51 - 1 = 100.
    build(box.direction, u - box.length / 2 + penRadius, u + box.length / 2 - penRadius, v - box.width / 2 + penRadius,
          v + box.width / 2 - penRadius);
    // Moved sides may have other pixels nearest to them, hence the repetition.
    for (int step = 0; step < fittingSteps; ++step) {
        const QVector<Moments> sides = sideMoments(ink, corners);
        if (!hasInkOnEachSide(sides))
            return;
        // Turned by a quarter, left and right spread like top and bottom.
        Moments all;
        // Each side is centred on its own, so its direction counts but not its position. One
        // common angle for all four keeps the corners square.
        for (int i = 0; i < 4; ++i) {
            const Moments side = sides[i].centred();
            const bool isUpright = i % 2;
            all.xx += isUpright ? side.yy : side.xx;
            all.yy += isUpright ? side.xx : side.yy;
            all.xy += isUpright ? -side.xy : side.xy;
        }
        QPointF along = all.mainDirection();
        // mainDirection() leaves the sign open; this keeps along pointing from corner 0 to corner
        // 1.
        if (dot(along, corners[1] - corners[0]) < 0)
            along = -along;
        const QPointF aside = across(along);
        build(along, dot(sides[3].middle(), along), dot(sides[1].middle(), along), dot(sides[0].middle(), aside),
              dot(sides[2].middle(), aside));
    }
    misfit = polygonMisfit(ink, corners, unit);
}

TriangleFit::TriangleFit(const Ink &ink, double unit)
    : corners(largestTriangle(ink.hull))
{
    if (corners.isEmpty())
        return;
    for (int step = 0; step < fittingSteps; ++step) {
        const QVector<Moments> sides = sideMoments(ink, corners);
        if (!hasInkOnEachSide(sides))
            return;
        std::array<QPointF, 3> directions;
        for (int i = 0; i < 3; ++i)
            directions[i] = sides[i].centred().mainDirection();
        for (int i = 0; i < 3; ++i) {
            // Each corner is where its side meets the one before.
            const int before = (i + 2) % 3;
            // The sine of the angle between the two sides. Below 0.05, about 3 degrees, they are
            // nearly parallel and their meeting point would be far off or undefined.
            const double turn = cross(directions[i], directions[before]);
            if (std::abs(turn) < 0.05)
                return;
            // Side i through (5, 0) along (1, 0) and the one before through (0, 5) along (0, 1)
            // give the offset (-5, 5), a turn of 1 and a cross product of -5, so the corner is (0,
            // 0).
            const QPointF offset = sides[before].middle() - sides[i].middle();
            corners[i] = sides[i].middle() + directions[i] * cross(offset, directions[before]) / turn;
        }
    }
    misfit = polygonMisfit(ink, corners, unit);
}

// The hull must have at least one point.
EllipseFit::EllipseFit(const Ink &ink, double unit)
{
    // Moments of the area inside the hull, triangle by triangle.
    const QPointF origin = ink.hull.first();
    double area = 0;
    QPointF sum;
    Moments spread;
    // The hull's direction makes the parts positive, and with one corner at the origin the terms
    // of that corner vanish.
    for (int i = 1; i + 1 < ink.hull.size(); ++i) {
        const QPointF a = ink.hull[i] - origin, b = ink.hull[i + 1] - origin;
        const double part = cross(a, b) / 2;
        area += part;
        sum += (a + b) * part / 3;
        spread.xx += part * (a.x() * a.x() + a.x() * b.x() + b.x() * b.x()) / 6;
        spread.yy += part * (a.y() * a.y() + a.y() * b.y() + b.y() * b.y()) / 6;
        spread.xy += part * (2 * a.x() * a.y() + a.x() * b.y() + b.x() * a.y() + 2 * b.x() * b.y()) / 12;
    }
    if (area <= 0)
        return;
    const QPointF offset = sum / area;
    spread.xx = spread.xx / area - offset.x() * offset.x();
    spread.yy = spread.yy / area - offset.y() * offset.y();
    spread.xy = spread.xy / area - offset.x() * offset.y();
    middle = origin + offset;
    direction = spread.mainDirection();
    // Mean plus and minus difference are the variances along the axes. In a filled ellipse each is
    // a quarter of the squared radius: 62.5 and 37.5 give the variances 100 and 25 and the radii
    // 20 and 10.
    const double mean = (spread.xx + spread.yy) / 2;
    const double difference = std::hypot((spread.xx - spread.yy) / 2, spread.xy);
    longRadius = 2 * std::sqrt(mean + difference);
    shortRadius = 2 * std::sqrt(qMax(0.0, mean - difference));

    const auto local = [this](QPointF pixel) {
        return QPointF(dot(pixel - middle, direction), dot(pixel - middle, across(direction)));
    };
    // Signed, positive outside; exact on the axes, approximate elsewhere. With the radii 20 and 10
    // the point (24, 0) has the radius 1.2 and the slope 0.06 / 1.2 = 0.05, so the distance is 0.2
    // / 0.05 = 4.
    const auto distance = [this](QPointF p) {
        const double radius = std::hypot(p.x() / longRadius, p.y() / shortRadius);
        const double slope =
            std::hypot(p.x() / (longRadius * longRadius), p.y() / (shortRadius * shortRadius)) / qMax(radius, 1e-9);
        return (radius - 1) / qMax(slope, 1e-9);
    };
    // The hull runs around the outside of the stroke, so the radii start too large. The mean
    // signed distance draws them to the middle of the ink, and distance() uses the new radii in
    // the next step.
    for (int step = 0; step < 2; ++step) {
        // Both radii change by the same amount, so the short one stays the smaller and this check
        // covers both.
        if (shortRadius < NarrowestBand)
            return;
        double total = 0;
        for (const QPointF &pixel : ink.pixels)
            total += distance(local(pixel));
        longRadius += total / ink.pixels.size();
        shortRadius += total / ink.pixels.size();
    }
    if (shortRadius < NarrowestBand)
        return;

    QVector<double> lengths;
    for (int i = 0; i < directions; ++i) {
        // How fast the outline runs in the middle of the piece; the common factor is left out, as
        // only ratios count. The pieces below are numbered from half a turn away, where the
        // lengths are the same.
        const double angle = (i + 0.5) * 2 * M_PI / directions;
        lengths.append(std::hypot(longRadius * std::sin(angle), shortRadius * std::cos(angle)));
    }
    Match match(lengths, unit);
    for (const QPointF &pixel : ink.pixels) {
        const QPointF p = local(pixel);
        // Dividing by the radii gives the kind of angle that the lengths are made for. The end of
        // the long axis gives 0.5 and piece 36; a full 1 would give 72, hence the limit.
        const double turn = std::atan2(p.y() / shortRadius, p.x() / longRadius) / (2 * M_PI) + 0.5;
        match.add(qMin(directions - 1, int(turn * directions)), distance(p));
    }
    if (match.deviation() <= EllipseDeviation && !hasCorners(ink))
        misfit = match.misfit();
}

/** Seen from the middle, where the outline has the radius 1, corners are waves. */
bool EllipseFit::hasCorners(const Ink &ink) const
{
    std::array<double, directions> radii{};
    std::array<int, directions> counts{};
    for (const QPointF &pixel : ink.pixels) {
        const double x = dot(pixel - middle, direction) / longRadius;
        const double y = dot(pixel - middle, across(direction)) / shortRadius;
        const int i = qMin(directions - 1, int((std::atan2(y, x) / (2 * M_PI) + 0.5) * directions));
        radii[i] += std::hypot(x, y);
        ++counts[i];
    }
    // A gap in the outline is as round as the ellipse.
    for (int i = 0; i < directions; ++i)
        radii[i] = counts[i] ? radii[i] / counts[i] - 1 : 0;
    for (int wave = FirstCornerWave; wave <= LastCornerWave; ++wave) {
        double cosine = 0, sine = 0;
        for (int i = 0; i < directions; ++i) {
            const double angle = 2 * M_PI * wave * i / directions;
            cosine += radii[i] * std::cos(angle);
            sine += radii[i] * std::sin(angle);
        }
        // The height of this wave. Deviations of 0.05 * cos(6 * angle) make a cosine sum of 0.05 *
        // 36 = 1.8, and 2 * 1.8 / 72 is 0.05 again, which is above Corners.
        if (2 * std::hypot(cosine, sine) / directions > Corners)
            return true;
    }
    return false;
}

} // namespace FormSensing
