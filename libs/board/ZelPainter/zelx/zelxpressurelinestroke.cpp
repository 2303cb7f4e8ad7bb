#include "zelx/zelxpressurelinestroke.h"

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

QPolygonF outline(const QVector<UBGeometryUtils::WidthPoint> &samples)
{
    return UBGeometryUtils::curveToOutlinePath(samples).toFillPolygon();
}

QPolygonF capsule(const UBGeometryUtils::WidthPoint &from, const UBGeometryUtils::WidthPoint &to)
{
    // One end lies in the other: half of each would be half a dot.
    if (distance(from.first, to.first) <= std::abs(from.second - to.second) / 2)
        return outline({from.second > to.second ? from : to});
    return UBGeometryUtils::taperedSegmentPolygon(from.first, to.first, from.second, to.second);
}

} // namespace

ZelXPressureLineStroke::ZelXPressureLineStroke(const WidthPoint &start)
    : m_segmentStart(start)
    , m_latest(start)
    , m_controlPoints{start}
    , m_curve{start}
{}

bool ZelXPressureLineStroke::addPoint(const WidthPoint &point)
{
    m_length += distance(m_segmentStart.first, point.first);
    m_latest = point;
    if (m_length <= stepLength) {
        // A stylus lands and leaves softly: a dot is as wide as it has pressed in between.
        if (m_newestSamples.isEmpty())
            m_segmentStart.second = std::max(m_segmentStart.second, point.second);
        return false;
    }
    m_length = 0;
    m_newestSamples = smoothPoints(point);
    m_segmentStart = m_newestSamples.last();
    return true;
}

QPolygonF ZelXPressureLineStroke::newestPiece() const
{
    return outline(m_newestSamples);
}

QPolygonF ZelXPressureLineStroke::tail() const
{
    return capsule(m_segmentStart, m_latest);
}

QPolygonF ZelXPressureLineStroke::straightSegment(const WidthPoint &end) const
{
    return capsule(m_latest, end);
}

/** The part of the curve that the new control point adds. It ends half way to that point. */
QVector<ZelXPressureLineStroke::WidthPoint> ZelXPressureLineStroke::smoothPoints(const WidthPoint &point)
{
    if (m_controlPoints.size() == 1) {
        const WidthPoint first = m_controlPoints.first();
        m_curve.append({(first.first + point.first) / 2, (first.second + point.second) / 2});
        m_controlPoints.append(point);
        return {first, point};
    }
    const QPointF before = m_controlPoints.at(m_controlPoints.size() - 2).first;
    const QPointF corner = m_controlPoints.last().first;
    const QVector<QPointF> points =
        UBGeometryUtils::quadraticCurvePoints((before + corner) / 2, corner, (corner + point.first) / 2, curveSteps);
    const double width = m_curve.last().second;
    QVector<WidthPoint> samples;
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
    // So short that there is one piece at most.
    if (m_curve.size() < 3)
        return m_newestSamples.isEmpty() ? QList<QPolygonF>{tail()} : QList<QPolygonF>{newestPiece(), tail()};

    if (m_curve.last().first != m_controlPoints.last().first)
        m_curve.append(m_controlPoints.last());
    if (m_curve.last().first != m_latest.first)
        m_curve.append(m_latest);
    simplifyCurve();
    QList<QPolygonF> pieces;
    QVector<WidthPoint> run;
    for (int i = 0; i < m_curve.size(); ++i) {
        run.append(m_curve.at(i));
        const bool last = i + 1 == m_curve.size();
        const bool bends = !last && run.size() > 1 &&
                           UBGeometryUtils::angleAtVertex(m_curve.at(i - 1).first, m_curve.at(i).first,
                                                          m_curve.at(i + 1).first) < sharpBend;
        if (!last && !bends && run.size() < samplesOfPiece)
            continue;
        pieces.append(outline(run));
        // The next piece begins where this one ends.
        run = {m_curve.at(i)};
    }
    return pieces;
}

void ZelXPressureLineStroke::simplifyCurve()
{
    QVector<WidthPoint> kept{m_curve.first()};
    for (int i = 1; i + 1 < m_curve.size(); ++i) {
        if (!isLeftOut(kept.last(), m_curve.at(i), m_curve.at(i + 1)))
            kept.append(m_curve.at(i));
    }
    kept.append(m_curve.last());
    m_curve = kept;
}
