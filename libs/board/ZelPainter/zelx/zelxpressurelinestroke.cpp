#include "zelx/zelxpressurelinestroke.h"

#include "zelx/zelxpressureline.h"
#include "zelx/zelxpressurelineitem.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

namespace {

/** The pen travels so far before the next piece is made. */
constexpr double stepLength = 5 / 1.05937;
constexpr int curveSteps = 10;

/** A sample that hardly bends the curve and hardly changes its width is left out. */
constexpr double straightWithin = 1.0;
constexpr double widthRatioWithin = 3.0;

/** Short pieces without sharp bends have outlines that don't fold over themselves. */
constexpr int samplesOfPiece = 20;
constexpr double sharpBend = 150.0;

constexpr int mostSubtractions = 1000;

double distance(const QPointF &a, const QPointF &b)
{
    return QLineF(a, b).length();
}

bool isLeftOut(const UBGeometryUtils::WidthPoint &before, const UBGeometryUtils::WidthPoint &sample,
               const UBGeometryUtils::WidthPoint &after)
{
    const double bend = std::abs(180 - UBGeometryUtils::angleAtVertex(before.first, sample.first, after.first));
    const auto [narrow, wide] = std::minmax(before.second, sample.second);
    return bend < straightWithin && wide < widthRatioWithin * narrow;
}

QPolygonF outline(const QList<UBGeometryUtils::WidthPoint> &samples)
{
    return UBGeometryUtils::curveToOutlinePath(samples).toFillPolygon();
}

/**
 * Where pieces of a see-through colour lie on each other, the line would be darker. A scribble has more such places
 * than can be cleared while the user waits: once the budget is used up, only the joints stay even.
 */
void subtractOverlap(QPolygonF &piece, const QList<QPolygonF> &others, int &budget)
{
    for (int i = others.size() - 1; i >= 0; --i) {
        const bool isNext = i + 1 == others.size();
        if ((isNext || budget > 0) && piece.boundingRect().intersects(others.at(i).boundingRect())) {
            piece = piece.subtracted(others.at(i));
            --budget;
        }
    }
}

} // namespace

ZelXPressureLineStroke::ZelXPressureLineStroke(ZelXPressureLine *owner, const WidthPoint &start)
    : m_owner(owner)
    , m_segmentStart(start)
    , m_latest(start)
    , m_controlPoints{start}
    , m_curve{start}
    , m_tail(showSegment(start, start))
{}

ZelXPressureLineStroke::~ZelXPressureLineStroke() = default;

ZelXPressureLineStroke::Piece ZelXPressureLineStroke::showSegment(const WidthPoint &from, const WidthPoint &to) const
{
    return std::make_unique<ZelxPressureLineItem>(
        UBGeometryUtils::taperedSegmentPolygon(from.first, to.first, from.second, to.second), m_owner);
}

void ZelXPressureLineStroke::addPoint(const WidthPoint &point)
{
    m_straight.reset();
    m_length += distance(m_segmentStart.first, point.first);
    m_latest = point;
    if (m_length <= stepLength)
        return;
    m_length = 0;
    const QList<WidthPoint> samples = smoothPoints(point);
    m_segmentStart = samples.last();
    m_pieces.push_back(std::make_unique<ZelxPressureLineItem>(outline(samples), m_owner));
    m_tail = showSegment(m_segmentStart, point);
}

void ZelXPressureLineStroke::drawStraightSegment(const WidthPoint &end)
{
    m_straight = showSegment(m_latest, end);
}

/** The part of the curve that the new control point adds. It ends half way to that point. */
QList<ZelXPressureLineStroke::WidthPoint> ZelXPressureLineStroke::smoothPoints(const WidthPoint &point)
{
    if (m_controlPoints.size() == 1) {
        const WidthPoint first = m_controlPoints.first();
        m_curve.append({(first.first + point.first) / 2, (first.second + point.second) / 2});
        m_controlPoints.append(point);
        return {first, point};
    }
    const QPointF before = m_controlPoints.at(m_controlPoints.size() - 2).first;
    const QPointF corner = m_controlPoints.last().first;
    const QList<QPointF> points =
        UBGeometryUtils::quadraticCurvePoints((before + corner) / 2, corner, (corner + point.first) / 2, curveSteps);
    const double width = m_curve.last().second;
    QList<WidthPoint> samples;
    for (int i = 0; i < points.size(); ++i)
        samples.append({points.at(i), width + double(i) / curveSteps * (point.second - width)});
    if (samples.first().first == m_curve.last().first)
        m_curve.removeLast();
    m_curve += samples;
    m_controlPoints.append(point);
    return samples;
}

QList<QPolygonF> ZelXPressureLineStroke::finishStroke()
{
    QList<QPolygonF> polygons;
    if (m_curve.size() < 3) {
        for (const Piece &piece : m_pieces)
            polygons.append(piece->polygon());
        polygons.append(m_tail->polygon());
    } else {
        if (m_curve.last().first != m_controlPoints.last().first)
            m_curve.append(m_controlPoints.last());
        simplifyCurve();

        const bool seeThrough = m_owner->getLineColor().alpha() < 255;
        int budget = mostSubtractions;
        QList<WidthPoint> run;
        for (int i = 0; i < m_curve.size(); ++i) {
            run.append(m_curve.at(i));
            const bool last = i + 1 == m_curve.size();
            const bool bends = !last && run.size() > 1 &&
                               UBGeometryUtils::angleAtVertex(m_curve.at(i - 1).first, m_curve.at(i).first,
                                                              m_curve.at(i + 1).first) < sharpBend;
            if (!last && !bends && run.size() < samplesOfPiece)
                continue;
            QPolygonF piece = outline(run);
            if (seeThrough)
                subtractOverlap(piece, polygons, budget);
            polygons.append(piece);
            // The next piece begins where this one ends.
            run = {m_curve.at(i)};
        }
    }
    m_pieces.clear();
    m_tail.reset();
    m_straight.reset();
    return polygons;
}

void ZelXPressureLineStroke::simplifyCurve()
{
    QList<WidthPoint> kept{m_curve.first()};
    for (int i = 1; i + 1 < m_curve.size(); ++i) {
        if (!isLeftOut(kept.last(), m_curve.at(i), m_curve.at(i + 1)))
            kept.append(m_curve.at(i));
    }
    kept.append(m_curve.last());
    m_curve = kept;
}
