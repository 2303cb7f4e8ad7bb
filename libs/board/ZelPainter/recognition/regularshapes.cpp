/*
 * Tidies up the measures of sketched shapes. Boxes and ellipses are first laid so that the width
 * is the flatter side and then made square or round if the sides are close. Triangles have each
 * corner measured first; then a right angle takes precedence over equal legs, and equal legs over
 * leaving the corners as they are.
 */
#include "recognition/regularshapes.h"

#include "zelx/ubgeometryutils.h"

#include <QLineF>
#include <QTransform>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

const double shortestSide = 0.1;
/** Sides up to this ratio are meant to be equal. */
const double squareRatio = 1.3;
/** The same for triangles, as a deviation from 1. */
const double nearlyEqual = 0.15;
/** In degrees. */
const double nearlyTheAngle = 5;

// 100 by 80 has a ratio of 1.25 and becomes 80 by 80; 100 by 70 has 1.43 and stays. The test of
// the height comes first because the ratio divides by it.
QSizeF squared(QSizeF size)
{
    const double shorter = qMin(size.width(), size.height());
    const bool isNearlySquare = size.height() > shortestSide && size.width() / size.height() <= squareRatio &&
                                size.width() / size.height() >= 1 / squareRatio;
    return isNearlySquare ? QSizeF(shorter, shorter) : size;
}

double distance(QPointF a, QPointF b)
{
    return QLineF(a, b).length();
}

// Moves both ends along their legs to the mean length: 9 and 11 become 10 each. The angle at the
// apex stays, so one measured before still holds. Neither leg may have the length 0.
void makeIsosceles(QPointF apex, QPointF &p, QPointF &q)
{
    const double leg = (distance(apex, p) + distance(apex, q)) / 2;
    p = apex + (p - apex) * leg / distance(apex, p);
    q = apex + (q - apex) * leg / distance(apex, q);
}

/** Turns both legs by half of what is missing. */
void makeAngle(QPointF apex, QPointF &p, QPointF &q, double angle, double wanted)
{
    // From 86 to 90 degrees each leg turns by 2. The sign doesn't matter, since both directions
    // are tried and the distance to the other end tells which one opens the angle.
    const double half = (angle - wanted) / 2;
    const auto turned = [apex, half](QPointF leg, QPointF other, bool isOpening) {
        const QPointF way = leg - apex;
        const QPointF there = apex + QTransform().rotate(half).map(way);
        const QPointF back = apex + QTransform().rotate(-half).map(way);
        const bool isThereFarther = distance(there, other) > distance(back, other);
        return isThereFarther == isOpening ? there : back;
    };
    // The direction for q is judged by where p was before it turned.
    const QPointF before = p;
    p = turned(p, q, angle < wanted);
    q = turned(q, before, angle < wanted);
}

} // namespace

// A width that runs at 80 degrees is really the height, so 50 by 200 becomes 200 by 50.
QSizeF RegularShapes::rectangle(QSizeF size, double angle)
{
    return squared(angle > 45 ? size.transposed() : size);
}

// Beyond 135 degrees the width lies nearly flat again, so the sides are not swapped.
QSizeF RegularShapes::ellipse(QSizeF size, double angle)
{
    return squared(angle >= 45 && angle <= 135 ? size.transposed() : size);
}

// Expects three corners. They come back unchanged when a side is too short to measure or nothing
// is close to regular.
QVector<QPointF> RegularShapes::triangle(const QVector<QPointF> &corners)
{
    struct Apex
    {
        int corner, leg1, leg2;
        double angle = 0;
        /** Of the ratio of the legs from 1. */
        double deviation = 0;
    };
    std::array<Apex, 3> apexes{Apex{1, 0, 2}, Apex{2, 1, 0}, Apex{0, 2, 1}};
    for (Apex &apex : apexes) {
        const double leg1 = distance(corners[apex.corner], corners[apex.leg1]);
        const double leg2 = distance(corners[apex.corner], corners[apex.leg2]);
        if (leg1 <= shortestSide || leg2 <= shortestSide)
            return corners;
        apex.angle =
            std::abs(UBGeometryUtils::angleAtVertex(corners[apex.leg1], corners[apex.corner], corners[apex.leg2]));
        // Legs of 10 and 11 give 0.1, which is close enough to be made equal.
        apex.deviation = std::abs(leg2 / leg1 - 1);
    }

    QVector<QPointF> regular = corners;
    // The first corner near 90 degrees wins, in the order of the table; angles of 85, 85 and 10
    // have two.
    for (const Apex &apex : apexes) {
        if (std::abs(apex.angle - 90) > nearlyTheAngle)
            continue;
        if (apex.deviation < nearlyEqual)
            makeIsosceles(regular[apex.corner], regular[apex.leg1], regular[apex.leg2]);
        // Turning keeps the lengths, so legs that were just made equal stay equal.
        makeAngle(regular[apex.corner], regular[apex.leg1], regular[apex.leg2], apex.angle, 90);
        return regular;
    }
    const Apex &apex = *std::min_element(apexes.begin(), apexes.end(),
                                         [](const Apex &a, const Apex &b) { return a.deviation < b.deviation; });
    if (apex.deviation >= nearlyEqual)
        return corners;
    makeIsosceles(regular[apex.corner], regular[apex.leg1], regular[apex.leg2]);
    // Equal legs with 60 degrees between them make the triangle equilateral.
    if (std::abs(apex.angle - 60) <= nearlyTheAngle)
        makeAngle(regular[apex.corner], regular[apex.leg1], regular[apex.leg2], apex.angle, 60);
    return regular;
}
