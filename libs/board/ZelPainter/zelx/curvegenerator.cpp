/*
 * Smooths the points of a growing stroke and turns them into paths, ink pieces and segments.
 * addPoints() extends the raw and the smoothed points, looks for a fast end to hold back as a
 * tail, and commits the pieces that later points can no longer change. What remains up to the
 * newest point is the loose end. The base class keeps this flow and its counts, while the Bezier
 * and the line generator supply the smoothing and the shape of a piece. Paths are made at the
 * first demand, kept up from then on, and dropped by pack().
 */
#include "zelx/curvegenerator.h"

#include "zelx/curvegeneratorconfig.h"
#include "zelx/stroketip.h"

#include <QLineF>

#include <algorithm>
#include <cmath>
#include <utility>

/** Pieces up to this length are taken for tremor of the hand and smoothed more. */
static constexpr double shortPiece = 2.0;
/** Side of the triangle that makes a single point visible. */
static constexpr double dotSide = 0.1;
/** Narrower pens end their tails thinner. */
static constexpr int largePenWidth = 4;

void addCurvePiece(QPainterPath &path, const QPointF &control, const QPointF &end)
{
    if (control == path.currentPosition() || control == end)
        path.lineTo(end);
    else
        path.quadTo(control, end);
}

/**
 * Straight where it is longer than any that a hand draws: strokes from outside may have thousands of them, whose bends
 * would take seconds at every repaint.
 */
static CurveSegment curvePiece(const QPointF &start, const QPointF &control, const QPointF &end)
{
    const double longest = 5e3;
    // Both legs count: 3000 to the control point and 3000 on to the end make 6000, so the control
    // point moves to the start, which addCurvePiece() draws as a line.
    const double length = (control - start).manhattanLength() + (end - control).manhattanLength();
    return {start, length > longest ? start : control, end};
}

// The path must already stand at the start of the first piece, as the starts are not looked at
// here.
static void draw(QPainterPath &path, const QVector<CurveSegment> &pieces)
{
    for (const CurveSegment &piece : pieces)
        addCurvePiece(path, piece.control, piece.end);
}

void CurveMPGenerator::addPoints(const QVector<QPointF> &points, QRectF &dirty)
{
    const bool afterStraight = std::exchange(m_straightPending, false);
    if (points.isEmpty() && !afterStraight)
        return;

    // Taken before extendCurve() moves the count. With 5 committed, the loose curve still depends
    // on smoothed point 4, which is made of points 3 to 5, so the repaint begins at 3.
    const int firstDirty = qMax(m_committedCount - 2, 0);
    if (!points.isEmpty())
        extendCurve(points, !afterStraight || isTipAllowedAfterStraight());
    if (m_paths)
        m_paths->loose = looseEnd();
    if (m_dirtyRectEnabled) {
        QVector<QPointF> changed = m_points.mid(firstDirty);
        if (afterStraight)
            changed.append(m_straightEnd);
        dirty = pointsUpdateRect(changed);
    }
}

void CurveMPGenerator::extendCurve(const QVector<QPointF> &points, bool tipAllowed)
{
    // The old tail is given up and looked for anew; commit() then takes up the points that the new
    // one no longer holds back.
    m_tipCount = 0;
    m_tipPathCache = QPainterPath();
    appendPoints(points);
    if (m_points.size() <= 2)
        return;
    if (m_tipEnabled && tipAllowed && m_points.size() > curveGeneratorConfig().minPointsWhenHasStroke)
        findTip();
    commit();
}

/** Those of the smoothed points in this range. */
QVector<CurveSegment> CurveMPGenerator::pieces(int first, int end) const
{
    QVector<CurveSegment> pieces;
    pieces.reserve(qMax(end - first, 0) + 1);
    // Where a piece ends does not depend on its start, so an empty point will do to find the end
    // of the one before.
    QPointF from = first > 0 ? piece(QPointF(), first - 1).end : m_points.first();
    for (int i = first; i < end; ++i) {
        pieces.append(piece(from, i));
        from = pieces.last().end;
    }
    return pieces;
}

/** Smoothed, the way of a trembling hand may not leave its place. */
bool CurveMPGenerator::isDot() const
{
    const auto isStart = [this](const QPointF &point) { return point == m_points.first(); };
    return isStart(m_points.last()) && std::all_of(smoothedPoints().begin(), smoothedPoints().end(), isStart);
}

/** From the end of the committed curve, with the pieces of a tail that is no longer held back. */
QVector<CurveSegment> CurveMPGenerator::loosePieces() const
{
    if (isDot()) {
        const QPointF side = m_committedEnd + QPointF(dotSide, 0);
        return {{m_committedEnd, m_committedEnd, side}, {side, side, m_committedEnd + QPointF(0, dotSide)}};
    }
    // Two points that came at once are both among the smoothed ones, but of two that came singly
    // only the first is. Going by the raw points gives the same line for both.
    if (m_points.size() == 2)
        return {endPiece(m_committedEnd, m_points.first(), m_points.last())};
    if (m_tipCount > 0)
        return {};
    // The last smoothed point gets no piece of its own: a Bezier piece ends halfway to the next
    // smoothed point, which isn't there yet. It goes to endPiece() as the control point instead.
    QVector<CurveSegment> loose = pieces(m_committedCount, smoothedPoints().size() - 1);
    loose.append(
        endPiece(loose.isEmpty() ? m_committedEnd : loose.last().end, smoothedPoints().last(), m_points.last()));
    return loose;
}

QPainterPath CurveMPGenerator::looseEnd() const
{
    QPainterPath path(m_committedEnd);
    draw(path, loosePieces());
    return path;
}

/** Every point but the newest is smoothed: that one waits for its successor. */
void CurveMPGenerator::appendPoints(const QVector<QPointF> &points)
{
    // After pack() the old points have to be smoothed before new ones arrive, as the loop below
    // adds only those from the last old point on.
    if (m_smoothedPoints.isEmpty())
        smoothPacked();
    const int before = m_points.size();
    if (before <= 1) {
        // A stroke that is read comes in one go, and needs no room to grow.
        m_points.reserve(before + points.size());
        m_smoothedPoints.reserve(qMax(before + points.size() - 1, 1));
    }
    m_points += points;
    if (before == 0) {
        // Somebody may have asked for the paths of no points.
        m_paths.reset();
        m_committedEnd = m_points.first();
        m_smoothedPoints.append(m_committedEnd);
        // Both points are taken as they are. When a third arrives, the loop below adds a smoothed
        // one for the second point too, so such a stroke has as many smoothed points as raw ones,
        // where others have one fewer.
        if (m_points.size() == 2)
            m_smoothedPoints.append(m_points.last());
    }
    // Begins with the point that was the newest and now has a successor: when 2 points join 5,
    // those at 4 and 5 are smoothed and 6 waits.
    for (int i = qMax(before - 1, 1); i < m_points.size() - 1; ++i)
        m_smoothedPoints.append(smoothed(i));
}

const QVector<QPointF> &CurveMPGenerator::smoothedPoints() const
{
    if (m_smoothedPoints.isEmpty())
        smoothPacked();
    return m_smoothedPoints;
}

void CurveMPGenerator::smoothPacked() const
{
    if (m_points.isEmpty())
        return;
    m_smoothedPoints.reserve(qMax(m_points.size() - 1, 1));
    m_smoothedPoints.append(m_points.first());
    for (int i = 1; i < m_points.size() - 1; ++i)
        m_smoothedPoints.append(smoothed(i));
}

/** Holds back the smoothed points of a fast end. */
void CurveMPGenerator::findTip()
{
    const CurveGeneratorConfig &config = curveGeneratorConfig();
    const int first = qMax(config.minPointsWhenHasStroke, firstTipIndex());
    const int last = m_points.size() - 1;
    // Counts back from the newest point to the first slow one. With the default settings 12 points
    // allow a tail of 6 at most, as indexes 11 to 6 are tested; from 14 points on the limit of 8
    // takes over.
    while (last - m_tipCount >= first && m_tipCount < config.maxStrokePoints && isFastAt(last - m_tipCount))
        ++m_tipCount;
}

QVector<QPointF> CurveMPGenerator::tipPoints() const
{
    return smoothedPoints().mid(m_points.size() - 1 - m_tipCount, m_tipCount);
}

/** The way from this point to the next. */
double CurveMPGenerator::segmentLength(int index) const
{
    return QLineF(m_points.at(index), m_points.at(index + 1)).length();
}

bool CurveMPGenerator::isFastAt(int index) const
{
    const CurveGeneratorConfig &config = curveGeneratorConfig();
    // With a count of 4 these are the three pieces that lead to the point. One long piece is
    // enough, so a single short one does not end the tail.
    for (int i = index - 1; i >= 0 && index - i < config.pointCountForJudgeHasStroke; --i) {
        if (segmentLength(i) > config.pointSpaceForJudgeHasStroke)
            return true;
    }
    return false;
}

void CurveMPGenerator::commit()
{
    // At least the last smoothed point stays loose. Of 11 smoothed points with 4 in the tail, the
    // first 7 are committed. A longer tail may give a smaller end than before, but the committed
    // curve never shrinks.
    const int end = smoothedPoints().size() - qMax(m_tipCount, 1);
    if (end <= m_committedCount)
        return;
    if (m_paths) {
        // Must come before the count moves, which says where the new pieces begin. Without paths
        // nothing is lost, as paths() draws all committed pieces later.
        draw(m_paths->committed, pieces(m_committedCount, end));
        m_paths->committedBlocks.extend(m_paths->committed);
    }
    m_committedCount = end;
    m_committedEnd = piece(QPointF(), end - 1).end;
}

CurveMPGenerator::Paths &CurveMPGenerator::paths() const
{
    if (m_paths)
        return *m_paths;
    Paths &made = m_paths.emplace();
    if (!m_points.isEmpty()) {
        made.committed = QPainterPath(m_points.first());
        made.committed.setFillRule(Qt::WindingFill);
        draw(made.committed, pieces(0, m_committedCount));
        made.committedBlocks.extend(made.committed);
        made.loose = looseEnd();
    }
    return made;
}

void CurveMPGenerator::pack()
{
    // The counts of committed and held back points stay, so that the paths and the tail can be
    // made again from the points.
    m_paths.reset();
    m_tipPathCache = QPainterPath();
    m_points.squeeze();
    // Two points that came at once are both in it.
    if (m_smoothedPoints.size() < m_points.size())
        m_smoothedPoints = {};
}

void CurveMPGenerator::lineTo(const QPointF &point, QRectF &dirty)
{
    m_tipCount = 0;
    m_tipPathCache = QPainterPath();

    QPainterPath &loose = paths().loose;
    loose = QPainterPath(m_committedEnd);
    draw(loose, pieces(m_committedCount, smoothedPoints().size() - 1));
    drawStraightEnd(loose, point);

    QVector<QPointF> changed = m_points.mid(qMax(m_committedCount - 1, 0));
    if (m_straightPending)
        changed.append(m_straightEnd);
    changed.append(point);
    dirty = pointsUpdateRect(changed);
    m_straightPending = true;
    m_straightEnd = point;
}

QPainterPath CurveMPGenerator::path() const
{
    const Paths &shown = paths();
    QPainterPath path = shown.committed;
    // The loose end begins where the committed path ends. Connected they are one line, while two
    // subpaths would each get caps there.
    path.connectPath(shown.loose);
    return path;
}

QPainterPath CurveMPGenerator::pathNear(const QRectF &rect) const
{
    const Paths &shown = paths();
    QPainterPath path = shown.committedBlocks.piecesNear(shown.committed, rect);
    // If the path stops short of the committed end, the last committed piece is not in it, and
    // connecting would draw a line across the gap.
    if (!path.isEmpty() && path.currentPosition() == m_committedEnd)
        path.connectPath(shown.loose);
    else
        path.addPath(shown.loose);
    return path;
}

QRectF CurveMPGenerator::pathRect() const
{
    const Paths &shown = paths();
    const QRectF committed = shown.committedBlocks.rect();
    if (shown.loose.isEmpty())
        return committed;
    const QRectF loose = shown.loose.controlPointRect();
    if (m_committedCount == 0)
        return loose;
    // QRectF::united() would ignore a rectangle without width and height, which a curve that stays
    // on one spot has, so the corners are compared one by one.
    return QRectF(QPointF(qMin(committed.left(), loose.left()), qMin(committed.top(), loose.top())),
                  QPointF(qMax(committed.right(), loose.right()), qMax(committed.bottom(), loose.bottom())));
}

static double tipRatio(int width)
{
    const CurveGeneratorConfig &config = curveGeneratorConfig();
    return width < largePenWidth ? config.minStrokeWidthRatio : config.minStrokeWidthRatioLarge;
}

QPainterPath CurveMPGenerator::tipPath(int width)
{
    if (!m_tipEnabled)
        return {};
    if (width != m_tipWidth)
        m_tipPathCache = QPainterPath();
    if (m_tipPathCache.isEmpty() && m_tipCount > 0) {
        m_tipPathCache = makeTipPath(width, tipRatio(width));
        m_tipWidth = width;
    }
    return m_tipPathCache;
}

QVector<InkPiece> CurveMPGenerator::line(int width) const
{
    QVector<InkPiece> line;
    if (m_points.isEmpty())
        return line;
    const int longestTail = 8;
    line.reserve(smoothedPoints().size() + longestTail);
    QPointF from = m_points.first();
    for (int i = 0; i < m_committedCount; ++i) {
        line.append({piece(from, i), double(width), double(width)});
        from = line.last().way.end;
    }
    const QVector<CurveSegment> loose = loosePieces();
    for (const CurveSegment &piece : loose)
        line.append({piece, double(width), double(width)});
    return line;
}

QVector<InkPiece> CurveMPGenerator::tail(int width) const
{
    return m_tipEnabled && m_tipCount > 0 ? makeTip(width, tipRatio(width)) : QVector<InkPiece>();
}

bool CurveMPGenerator::isShort(int index) const
{
    const QPointF way = m_points.at(index + 1) - m_points.at(index);
    // The sides are compared first to spare most long pieces the square root. They don't suffice:
    // a way of 1.5 by 1.5 passes them, but is 2.12 long and not short.
    return std::abs(way.x()) <= shortPiece && std::abs(way.y()) <= shortPiece && segmentLength(index) <= shortPiece;
}

bool CurveMPGenerator::isBetweenShortPieces(int index) const
{
    return isShort(index - 1) && isShort(index);
}

QPointF CurveMPGenerator::meanOfThree(int index) const
{
    return (m_points.at(index - 1) + m_points.at(index) + m_points.at(index + 1)) / 3;
}

QPointF CurveMPGenerator::weightedMean(int index) const
{
    // A point at height 3 between two at 0 comes down to 2.4 here, and to 1 in meanOfThree().
    return 0.1 * m_points.at(index - 1) + 0.8 * m_points.at(index) + 0.1 * m_points.at(index + 1);
}

std::unique_ptr<ICurveGenerator> BezierCurveMPGenerator::clone() const
{
    return std::make_unique<BezierCurveMPGenerator>(*this);
}

QPointF BezierCurveMPGenerator::smoothed(int index) const
{
    return isBetweenShortPieces(index) ? meanOfThree(index) : weightedMean(index);
}

QPointF BezierCurveMPGenerator::pieceEnd(int index) const
{
    return (smoothedPoints().at(index) + smoothedPoints().at(index + 1)) / 2;
}

CurveSegment BezierCurveMPGenerator::piece(const QPointF &start, int index) const
{
    // Neighbouring pieces meet in the middle between two smoothed points, and both run along the
    // line through these there, so the joint has no corner. The last smoothed point has no such
    // middle and must not be asked for.
    return curvePiece(start, smoothedPoints().at(index), pieceEnd(index));
}

CurveSegment BezierCurveMPGenerator::endPiece(const QPointF &start, const QPointF &control, const QPointF &end) const
{
    return curvePiece(start, control, end);
}

void BezierCurveMPGenerator::drawStraightEnd(QPainterPath &path, const QPointF &end) const
{
    addCurvePiece(path, smoothedPoints().last(), m_points.last());
    path.lineTo(end);
}

QPainterPath BezierCurveMPGenerator::makeTipPath(int width, double ratio) const
{
    return makeBezierTipPath(m_committedEnd, tipPoints(), m_points.last(), width, ratio);
}

QVector<InkPiece> BezierCurveMPGenerator::makeTip(int width, double ratio) const
{
    return makeBezierTip(m_committedEnd, tipPoints(), m_points.last(), width, ratio);
}

QVector<CurveSegment> BezierCurveMPGenerator::segments() const
{
    if (m_points.size() < 2)
        return {};
    const QPointF newest = m_points.last();
    if (m_points.size() == 2)
        return {{m_points.first(), m_points.first(), newest}, {newest, smoothedPoints().last(), newest}};

    // Made from all smoothed points, whatever is committed or held back, so the tail is included.
    // Each segment starts where the one before ended, and the last one reaches the newest point.
    QVector<CurveSegment> segments;
    segments.reserve(smoothedPoints().size());
    QPointF from = m_points.first();
    for (int i = 0; i < smoothedPoints().size() - 1; ++i) {
        const QPointF to = pieceEnd(i);
        segments.append(curvePiece(from, smoothedPoints().at(i), to));
        from = to;
    }
    segments.append(curvePiece(from, smoothedPoints().last(), newest));
    return segments;
}

std::unique_ptr<ICurveGenerator> LineCurveMPGenerator::clone() const
{
    return std::make_unique<LineCurveMPGenerator>(*this);
}

QPointF LineCurveMPGenerator::smoothed(int index) const
{
    switch (curveGeneratorConfig().curveAlgorithm) {
    case 1:
        return m_points.at(index);
    case 2:
        return isBetweenShortPieces(index) ? meanOfThree(index) : weightedMean(index);
    default:
        return meanOfThree(index);
    }
}

CurveSegment LineCurveMPGenerator::piece(const QPointF &start, int index) const
{
    // A control point on the start marks the piece as straight for addCurvePiece().
    return {start, start, smoothedPoints().at(index)};
}

CurveSegment LineCurveMPGenerator::endPiece(const QPointF &start, const QPointF &, const QPointF &end) const
{
    return {start, start, end};
}

void LineCurveMPGenerator::drawStraightEnd(QPainterPath &path, const QPointF &end) const
{
    path.lineTo(smoothedPoints().last());
    path.lineTo(end);
}

QPainterPath LineCurveMPGenerator::makeTipPath(int width, double ratio) const
{
    return makeLineTipPath(m_committedEnd, tipPoints(), m_points.last(), width, ratio);
}

QVector<InkPiece> LineCurveMPGenerator::makeTip(int width, double ratio) const
{
    return makeLineTip(m_committedEnd, tipPoints(), m_points.last(), width, ratio);
}

QVector<CurveSegment> LineCurveMPGenerator::segments() const
{
    // A single point gives one segment without length here, where the Bezier generator gives none.
    // Without points the loop does not run, so last() is not called on an empty vector.
    QVector<CurveSegment> segments;
    segments.reserve(smoothedPoints().size());
    for (int i = 0; i < smoothedPoints().size(); ++i) {
        const QPointF from = smoothedPoints().at(i);
        segments.append({from, from, i + 1 < smoothedPoints().size() ? smoothedPoints().at(i + 1) : m_points.last()});
    }
    return segments;
}
