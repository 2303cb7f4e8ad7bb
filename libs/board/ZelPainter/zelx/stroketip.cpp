/*
 * Builds the tapered tail that closes a stroke. The tip points are cut into curved or straight
 * pieces, the width is shared out over them by length, and each piece is sampled into points with
 * widths, from which the outline is made. A tail of one tip point skips the pieces and is sampled
 * as a whole. The piece makers can also be called alone, for the tail as ink pieces instead of a
 * path.
 */
#include "zelx/stroketip.h"

#include "zelx/ubgeometryutils.h"

#include <QLineF>
#include <QtMath>

namespace {

using WidthRun = QVector<QPair<QPointF, qreal>>;

/** Longer pieces are left out instead of sampled: that bounds the work for one tail. */
constexpr int sampleLimit = 4000;
/** Shorter tails are not drawn. */
constexpr double shortestTip = 0.1;

// The straight distance between the ends, even for a curve or a corner: from (0, 0) over (5, 5) to
// (10, 0) it is 10. The taper and the number of samples both rest on it.
double length(const CurveSegment &piece)
{
    return QLineF(piece.start, piece.end).length();
}

using Sampler = QVector<QPointF> (*)(const CurveSegment &piece, int count);

QPointF middle(const QPointF &a, const QPointF &b)
{
    return (a + b) / 2;
}

QVector<QPointF> sampleCurve(const CurveSegment &piece, int count)
{
    return UBGeometryUtils::quadraticCurvePoints(piece.start, piece.control, piece.end, uint(count));
}

QVector<QPointF> sampleLine(const CurveSegment &piece, int count)
{
    return sampleSegment(piece.start, piece.end, count);
}

QVector<QPointF> sampleCorner(const CurveSegment &piece, int count)
{
    return samplePolyline(piece.start, piece.control, piece.end, count);
}

int sampleCount(const CurveSegment &piece)
{
    // About one sample per unit: a length of 10.2 gives 12. Callers take sampleLimit or more as
    // too long, and a length that is not a number ends up there too, as the comparison fails.
    return length(piece) < sampleLimit ? qCeil(length(piece)) + 1 : sampleLimit;
}

/** The widths fall evenly from the first to the last sample. */
void appendSamples(WidthRun &run, const QVector<QPointF> &samples, double fromWidth, double toWidth)
{
    // The first sample is already one step narrower and the last has exactly toWidth: four samples
    // from 8 to 4 get 7, 6, 5 and 4.
    for (int i = 0; i < samples.size(); ++i)
        run.append({samples.at(i), fromWidth - double(i + 1) / samples.size() * (fromWidth - toWidth)});
}

/** The widths fall evenly from the first to the last piece. */
QVector<InkPiece> tapered(const QVector<CurveSegment> &pieces, int width, double ratio)
{
    double total = 0;
    for (const CurveSegment &piece : pieces)
        total += length(piece);
    // Written with a negation so that a total that is not a number also gives no tail. Past this
    // point the division by total is valid.
    if (!(total > shortestTip))
        return {};

    const double drop = width - width * ratio;
    QVector<InkPiece> tail;
    tail.reserve(pieces.size());
    double done = 0;
    for (const CurveSegment &piece : pieces) {
        // With width 10 and ratio 0.4 the drop is 6. Pieces of length 2 and 8 then run from 10 to
        // 8.8 and from 8.8 to 4.
        const double fromWidth = width - done / total * drop;
        // Counted before the length check, so a piece that is left out still uses up its share of
        // the taper and the later ones keep their widths.
        done += length(piece);
        if (sampleCount(piece) < sampleLimit)
            tail.append({piece, fromWidth, width - done / total * drop});
    }
    return tail;
}

QPainterPath makeTipPath(const QVector<InkPiece> &pieces, Sampler sampler, const QPointF &before = QPointF())
{
    WidthRun run;
    for (const InkPiece &piece : pieces)
        appendSamples(run, sampler(piece.way, sampleCount(piece.way)), piece.startWidth, piece.endWidth);
    return makeWidthRunPath(run, before);
}

/** A tail of one point is one piece and never split at a corner. */
QPainterPath makeShortTipPath(const CurveSegment &piece, int width, double ratio, Sampler sampler,
                              const QPointF &before = QPointF())
{
    // Only the way from start to end counts here; the tip point between them has no influence on
    // the number of samples.
    const int count = sampleCount(piece);
    if (count >= sampleLimit)
        return {};
    WidthRun run;
    appendSamples(run, sampler(piece, count), width, width * ratio);
    return UBGeometryUtils::curveToOutlinePath(run, before);
}

} // namespace

QPainterPath makeBezierTipPath(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                               double ratio)
{
    if (tipPoints.isEmpty())
        return {};
    // The curve goes on in the direction in which it has ended. Straight lines may make a corner there.
    const QPointF before = tipPoints.first() - start;
    if (tipPoints.size() == 1)
        return makeShortTipPath({start, tipPoints.first(), end}, width, ratio, sampleCurve, before);
    return makeTipPath(makeBezierTip(start, tipPoints, end, width, ratio), sampleCurve, before);
}

QVector<InkPiece> makeBezierTip(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                                double ratio)
{
    QVector<CurveSegment> pieces;
    QPointF from = start;
    for (int i = 0; i < tipPoints.size(); ++i) {
        // Each tip point is a control point and the pieces meet halfway between two of them, so
        // they join without a corner. With start (0, 0), tip points (4, 4) and (8, 0) and end (12,
        // 0), the first piece ends at (6, 2), where both run in the direction (2, -2).
        const QPointF to = i + 1 < tipPoints.size() ? middle(tipPoints.at(i), tipPoints.at(i + 1)) : end;
        pieces.append({from, tipPoints.at(i), to});
        from = to;
    }
    return tapered(pieces, width, ratio);
}

QPainterPath makeLineTipPath(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                             double ratio)
{
    if (tipPoints.isEmpty())
        return {};
    // A single tip point becomes a corner that is sampled through in one go, with one even taper
    // over both lines.
    if (tipPoints.size() == 1)
        return makeShortTipPath({start, tipPoints.first(), end}, width, ratio, sampleCorner);
    return makeTipPath(makeLineTip(start, tipPoints, end, width, ratio), sampleLine);
}

QVector<InkPiece> makeLineTip(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                              double ratio)
{
    // Needs at least one tip point; makeLineTipPath returns before this call when there is none.
    const QPointF corner = tipPoints.last();
    if (tipPoints.size() == 1)
        return tapered({{start, start, corner}, {corner, corner, end}}, width, ratio);

    QVector<CurveSegment> pieces;
    QPointF from = start;
    for (int i = 0; i + 1 < tipPoints.size(); ++i) {
        // For a straight piece the control point is just its start, and sampleLine doesn't read
        // it.
        pieces.append({from, from, tipPoints.at(i)});
        from = tipPoints.at(i);
    }
    // Starts at the last tip point, not where the previous piece ended. The gap adds no length in
    // tapered, so the width goes on after it unchanged.
    pieces.append({corner, corner, end});
    return tapered(pieces, width, ratio);
}

QPainterPath makeWidthRunPath(const WidthRun &run, const QPointF &before)
{
    // Without a point between two others there is no turn to look for. The code below also relies
    // on a run that isn't empty.
    if (run.size() < 3)
        return UBGeometryUtils::curveToOutlinePath(run, before);

    // All parts run the same way round, so that filled together they are one area.
    QPainterPath result;
    result.setFillRule(Qt::WindingFill);
    const auto addPart = [&](const WidthRun &part) {
        // Only the part that opens the result takes over the earlier direction; once something has
        // been added, the others get a null point.
        result.addPath(UBGeometryUtils::curveToOutlinePath(part, result.isEmpty() ? before : QPointF()));
    };
    WidthRun current = {run.first()};
    for (int i = 1; i + 1 < run.size(); ++i) {
        current.append(run.at(i));
        const QPointF corner = run.at(i).first;
        // Positive when the ways to both neighbours are less than 90 degrees apart, so the stroke
        // doubles back. Neighbours at (-1, 0) and (-1, 1) from the corner give 1, which is sharp;
        // (-1, 0) and (0, 1) give 0, which is not.
        const bool isSharp = QPointF::dotProduct(run.at(i - 1).first - corner, run.at(i + 1).first - corner) > 0;
        if (isSharp) {
            addPart(current);
            // The step after the corner is a part of its own, and the next part begins at its far
            // end. For A, B, C, D with a sharp turn at B the parts are AB, BC and CD. If C is
            // sharp too, C and D also come as parts of a single point.
            addPart({run.at(i), run.at(i + 1)});
            current.clear();
        }
    }
    current.append(run.last());
    addPart(current);
    return result;
}

QVector<QPointF> sampleSegment(const QPointF &a, const QPointF &b, int n)
{
    QVector<QPointF> samples;
    if (n < 2)
        return samples;
    samples.reserve(n + 1);
    const QLineF line(a, b);
    for (int i = 0; i <= n; ++i)
        samples.append(line.pointAt(double(i) / n));
    return samples;
}

QVector<QPointF> samplePolyline(const QPointF &a, const QPointF &b, const QPointF &c, int n)
{
    QVector<QPointF> samples;
    if (n < 2)
        return samples;
    samples.reserve(n + 1);
    const QLineF first(a, b);
    const QLineF second(b, c);
    const double bend = first.length();
    const double total = bend + second.length();
    for (int i = 0; i <= n; ++i) {
        // Measured along both lines together. With lengths 3 and 5 and n = 4 the distances are 0,
        // 2, 4, 6 and 8: the second sample lies at 2/3 of the first line, the third at 1/5 of the
        // second. The bend itself is hit only when a distance happens to match it.
        const double distance = total * i / n;
        if (distance < bend)
            samples.append(first.pointAt(distance / bend));
        else
            samples.append(total > bend ? second.pointAt((distance - bend) / (total - bend)) : b);
    }
    return samples;
}

QRectF pointsUpdateRect(const QVector<QPointF> &points)
{
    if (points.isEmpty())
        return {};
    double left = points.first().x(), right = left;
    double top = points.first().y(), bottom = top;
    for (const QPointF &point : points) {
        left = qMin(left, point.x());
        right = qMax(right, point.x());
        top = qMin(top, point.y());
        bottom = qMax(bottom, point.y());
    }
    return QRectF(left, top, right - left + 1.0, bottom - top + 1.0);
}
