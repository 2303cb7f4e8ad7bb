/*
 * Erases from a finished stroke by sampling its line about once a unit in scene coordinates,
 * testing the samples against the eraser and building new strokes from the runs that remain.
 * eraseByPath works segment by segment on the smoothed curve and hands over to eraseByPathPolyline
 * when the scene's curve algorithm is not 0. Neither alters the stroke itself: the pieces come
 * back as a list, and changed tells whether the erasing had an effect. makePiece replays the
 * points of a piece into a fresh stroke with the same look.
 */
#include "zelx/zelxstrokebase.h"

#include "zelgraphicsscene.h"
#include "zelx/pathblocks.h"
#include "zelx/stroketip.h"
#include "zelx/ubgeometryutils.h"

#include <QLineF>

#include <algorithm>

namespace {

/** Segments from other boards may be millions of units long, and there may be thousands of them. */
constexpr double mostSamples = 65536;
constexpr double mostStrokeSamples = 4000000;

/** The points of one segment, about one a unit, and which of them the eraser has touched. */
struct SampleRun
{
    // After mark() both lists have the same length. For a segment far from the eraser both stay
    // empty, so look at touched before reading erased.
    QVector<QPointF> points;
    QVector<bool> erased;
    bool touched = false;

    // Appends to erased, so it may run only once for a run, after its points are complete.
    void mark(const QPainterPath &eraser)
    {
        erased.reserve(points.size());
        for (const QPointF &point : qAsConst(points)) {
            erased.append(eraser.contains(point));
            touched = touched || erased.last();
        }
    }
};

// Up to 61 segments the limit for one segment applies; beyond that, the share of the whole stroke
// is smaller. Of 100 segments each gets at most 40000 samples, so one 50000 units long is sampled
// more coarsely than once a unit. A length below 1 gives 0.
int sampleCount(double length, int segments)
{
    return int(qMin(length, qMin(mostSamples, mostStrokeSamples / segments)));
}

CurveSegment mapped(const CurveSegment &segment, const QTransform &transform)
{
    return {transform.map(segment.start), transform.map(segment.control), transform.map(segment.end)};
}

// A quadratic curve stays within the box around its start, control and end, so a box that misses
// the rectangle rules out the curve too. Touching edges count as near.
bool isNear(const CurveSegment &segment, const QRectF &rect)
{
    const auto [left, right] = std::minmax({segment.start.x(), segment.control.x(), segment.end.x()});
    const auto [top, bottom] = std::minmax({segment.start.y(), segment.control.y(), segment.end.y()});
    return left <= rect.right() && right >= rect.left() && top <= rect.bottom() && bottom >= rect.top();
}

/** Untouched without a look at the samples when the eraser is far away. */
SampleRun curveRun(const CurveSegment &segment, int segments, const QPainterPath &eraser)
{
    SampleRun run;
    if (!isNear(segment, eraser.controlPointRect()))
        return run;
    QPainterPath curve(segment.start);
    curve.quadTo(segment.control, segment.end);
    run.points = UBGeometryUtils::quadraticCurvePoints(segment.start, segment.control, segment.end,
                                                       uint(sampleCount(curve.length(), segments)));
    // The end belongs to the next segment.
    if (run.points.isEmpty())
        run.points = {segment.start};
    else
        run.points.removeLast();
    run.mark(eraser);
    return run;
}

} // namespace

/** One point, or the same point again and again. */
bool ZelXStrokeBase::isDot() const
{
    const QVector<QPointF> &points = getPoints();
    return std::all_of(points.begin(), points.end(), [&](const QPointF &p) { return isSamePoint(points.first(), p); });
}

// The left factor applies first: drawn points lose the centre offset to become the item's own
// coordinates, then move to where the stroke lies now.
QTransform ZelXStrokeBase::drawnToScene() const
{
    return QTransform::fromTranslate(-m_centreOffset.x(), -m_centreOffset.y()) * sceneTransform();
}

// The whole outline, one unit wide, has to be covered. Partly covering a dot does not erase it.
bool ZelXStrokeBase::isInside(const QPainterPath &eraser) const
{
    return eraser.contains(sceneTransform().map(strokeOutline(centreLine(), 1.0)));
}

/** Whether the eraser meets the line, even if it misses every sample. */
bool ZelXStrokeBase::isGrazed(const QPainterPath &eraser) const
{
    const QPainterPath line = sceneTransform().map(centreLine());
    PathBlocks blocks;
    blocks.extend(line);
    // The margin of 1 also catches pieces just outside the eraser's bounds, whose outline reaches
    // half a unit to each side.
    const QPainterPath near = blocks.piecesNear(line, eraser.controlPointRect().adjusted(-1, -1, 1, 1));
    return !near.isEmpty() && eraser.intersects(strokeOutline(near, 1.0));
}

QList<ZelXShape *> ZelXStrokeBase::eraseByPath(const QPainterPath &eraser, bool *changed)
{
    if (m_scene->curveAlgorithm() != 0)
        return eraseByPathPolyline(eraser, changed);

    *changed = false;
    if (!m_drawFinished)
        return {};
    // A dot can't be split: it goes as a whole or stays. Changed with an empty list means that it
    // is gone.
    if (isDot()) {
        *changed = isInside(eraser);
        return {};
    }

    const QTransform toScene = drawnToScene();
    QVector<SampleRun> runs;
    bool touched = false;
    const QVector<CurveSegment> segments = pieces();
    for (const CurveSegment &segment : segments) {
        runs.append(curveRun(mapped(segment, toScene), segments.size(), eraser));
        touched = touched || runs.last().touched;
    }
    if (!touched && !isGrazed(eraser))
        return {};

    // What the eraser has not come near keeps the points that were drawn, and with them its curve.
    QList<ZelXShape *> strokes;
    QVector<QPointF> piece;
    bool isWhole = false;
    // Reads the first and last point, so the piece must not be empty.
    const auto finishPiece = [&](bool withTail) {
        if (piece.first() == getPoints().first() && piece.last() == getPoints().last())
            isWhole = true;
        else if (ZelXShape *stroke = makePiece(piece, withTail))
            strokes.append(stroke);
        piece.clear();
    };
    for (int i = 0; i < runs.size(); ++i) {
        const SampleRun &run = runs.at(i);
        if (!run.touched) {
            // The eraser has left where this segment starts. The drawn point may lie far behind it.
            if (piece.isEmpty() && i > 0)
                piece.append(toScene.map(segments.at(i).start));
            piece.append(toScene.map(getPoints().at(i)));
            continue;
        }
        // The piece so far ends with the drawn point of the segment before. Adding the place where
        // this segment starts carries it up to the eraser's edge. When the first sample is kept,
        // the loop below adds it instead.
        const bool entersHere = i > 0 && !runs.at(i - 1).touched && run.erased.first();
        if (entersHere && !piece.isEmpty())
            piece.append(run.points.first());
        // Of the samples kept, kept, erased, erased, kept, the first erased one closes a piece of
        // two, the second finds nothing to close, and the last begins a new piece.
        for (int k = 0; k < run.points.size(); ++k) {
            if (!run.erased.at(k))
                piece.append(run.points.at(k));
            else if (!piece.isEmpty())
                finishPiece(false);
        }
    }
    // Runs leave out the end of their segment, so the stroke's last point is still to be added.
    // Only this piece can reach the old end, so it alone may get a tail, and only if the stroke
    // has one.
    if (!piece.isEmpty()) {
        piece.append(toScene.map(getPoints().last()));
        finishPiece(isSmoothEnabled() && !m_generator->tipPath(drawnWidth()).isEmpty());
    }
    *changed = !isWhole || !strokes.isEmpty();
    return strokes;
}

QList<ZelXShape *> ZelXStrokeBase::eraseByPathPolyline(const QPainterPath &eraser, bool *changed)
{
    *changed = false;
    if (!m_drawFinished)
        return {};
    if (isDot()) {
        *changed = isInside(eraser);
        return {};
    }

    const QTransform toScene = drawnToScene();
    const QVector<CurveSegment> segments = pieces();
    // One run for the whole line, as here the samples themselves become the points of the pieces,
    // also far from the eraser.
    SampleRun run;
    for (int i = 0; i < segments.size(); ++i) {
        const QLineF line(toScene.map(segments.at(i).start), toScene.map(segments.at(i).end));
        // Each segment but the last drops its final sample, because the next one begins at the
        // same place.
        QVector<QPointF> samples = sampleSegment(line.p1(), line.p2(), sampleCount(line.length(), segments.size()));
        if (samples.isEmpty())
            samples = {line.p1(), line.p2()};
        else if (i + 1 < segments.size())
            samples.removeLast();
        run.points += samples;
    }
    run.mark(eraser);
    if (!run.touched && !isGrazed(eraser))
        return {};

    *changed = true;
    QList<ZelXShape *> strokes;
    QVector<QPointF> piece;
    // Does nothing for an empty piece, so neighbouring erased samples make no empty strokes.
    const auto finishPiece = [&] {
        ZelXShape *stroke = piece.isEmpty() ? nullptr : makePiece(piece, false);
        if (stroke)
            strokes.append(stroke);
        piece.clear();
    };
    for (int i = 0; i < run.points.size(); ++i) {
        if (run.erased.at(i))
            finishPiece();
        else
            piece.append(run.points.at(i));
    }
    finishPiece();
    return strokes;
}

/** A stroke of its own with the same look, not on the scene yet. Null without a view. */
ZelXShape *ZelXStrokeBase::makePiece(const QVector<QPointF> &points, bool withTail) const
{
    auto *piece = dynamic_cast<ZelXStrokeBase *>(createShape(m_type, m_scene));
    if (!piece)
        return nullptr;
    piece->m_penWidth = m_penWidth;
    piece->setDashPattern(m_dashPattern);
    piece->setLineColor(m_lineColor);
    piece->ZelXShape::setFlags(m_flags);
    piece->setOperatorUid(getOperatorUid());
    piece->ZelXShape::setZValue(m_layer);
    // Has to follow setFlags, which brings along this stroke's own no-tail flag.
    piece->setSmoothEnabled(withTail);
    piece->setAccelerateEnabled(false);
    // Comes last, because the curve is made with the width and tail setting that hold when points
    // are added.
    piece->replay(points);
    return piece;
}
