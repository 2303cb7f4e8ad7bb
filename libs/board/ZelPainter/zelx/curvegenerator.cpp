#include "zelx/curvegenerator.h"

#include "zelx/curvegeneratorconfig.h"
#include "zelx/stroketip.h"

#include <QLineF>

#include <utility>

/** Pieces up to this length are taken for tremor of the hand and smoothed more. */
static constexpr double shortPiece = 2.0;
/** Side of the triangle that makes a single point visible. */
static constexpr double dotSide = 0.1;
/** Narrower pens end their tails thinner. */
static constexpr int largePenWidth = 4;

void CurveMPGenerator::addPoints(const QVector<QPointF> &points, QRectF &dirty)
{
    const bool afterStraight = std::exchange(m_straightPending, false);
    if (points.isEmpty() && !afterStraight)
        return;

    const int firstDirty = qMax(m_committedCount - 2, 0);
    if (!points.isEmpty())
        extendCurve(points, !afterStraight || isTipAllowedAfterStraight());
    drawLooseEnd();
    if (m_dirtyRectEnabled) {
        QVector<QPointF> changed = m_points.mid(firstDirty);
        if (afterStraight)
            changed.append(m_straightEnd);
        dirty = pointsUpdateRect(changed);
    }
}

void CurveMPGenerator::extendCurve(const QVector<QPointF> &points, bool tipAllowed)
{
    m_tipPoints.clear();
    m_tipPathCache = QPainterPath();
    appendPoints(points);
    if (m_points.size() <= 2)
        return;
    if (m_tipEnabled && tipAllowed && m_points.size() > curveGeneratorConfig().minPointsWhenHasStroke)
        findTip();
    commit();
}

void CurveMPGenerator::drawLooseEnd()
{
    m_loosePath = QPainterPath(m_committedEnd);
    if (m_points.size() == 1) {
        m_loosePath.lineTo(m_committedEnd + QPointF(dotSide, 0));
        m_loosePath.lineTo(m_committedEnd + QPointF(0, dotSide));
    } else if (m_points.size() == 2) {
        drawEnd(m_loosePath, m_points.first(), m_points.last());
    } else if (m_tipPoints.isEmpty()) {
        drawWaitingPieces();
        drawEnd(m_loosePath, m_smoothedPoints.last(), m_points.last());
    }
}

/** Those of a tail that is no longer held back. */
void CurveMPGenerator::drawWaitingPieces()
{
    for (int i = m_committedCount; i < m_smoothedPoints.size() - 1; ++i)
        drawPiece(m_loosePath, i);
}

/** Every point but the newest is smoothed: that one waits for its successor. */
void CurveMPGenerator::appendPoints(const QVector<QPointF> &points)
{
    const int before = m_points.size();
    for (const QPointF &point : points) {
        if (!m_points.isEmpty())
            m_segmentLengths.append(QLineF(m_points.last(), point).length());
        m_points.append(point);
    }

    if (before == 0) {
        m_committedEnd = m_points.first();
        m_committedPath.setFillRule(Qt::WindingFill);
        m_committedPath.moveTo(m_committedEnd);
        m_smoothedPoints.append(m_committedEnd);
        if (m_points.size() == 2)
            m_smoothedPoints.append(m_points.last());
    }
    for (int i = qMax(before - 1, 1); i < m_points.size() - 1; ++i)
        m_smoothedPoints.append(smoothed(i));
}

/** Holds back the smoothed points of a fast end. */
void CurveMPGenerator::findTip()
{
    const CurveGeneratorConfig &config = curveGeneratorConfig();
    const int first = qMax(config.minPointsWhenHasStroke, firstTipIndex());
    for (int i = m_points.size() - 1; i >= first && m_tipPoints.size() < config.maxStrokePoints; --i) {
        if (!isFastAt(i))
            return;
        m_tipPoints.prepend(m_smoothedPoints.at(i - 1));
    }
}

bool CurveMPGenerator::isFastAt(int index) const
{
    const CurveGeneratorConfig &config = curveGeneratorConfig();
    for (int i = index - 1; i >= 0 && index - i < config.pointCountForJudgeHasStroke; --i) {
        if (m_segmentLengths.at(i) > config.pointSpaceForJudgeHasStroke)
            return true;
    }
    return false;
}

void CurveMPGenerator::commit()
{
    const int limit = m_smoothedPoints.size() - qMax(m_tipPoints.size(), 1);
    for (; m_committedCount < limit; ++m_committedCount)
        drawPiece(m_committedPath, m_committedCount);
    m_committedEnd = m_committedPath.currentPosition();
    m_committedBlocks.extend(m_committedPath);
}

void CurveMPGenerator::lineTo(const QPointF &point, QRectF &dirty)
{
    m_tipPoints.clear();
    m_tipPathCache = QPainterPath();

    m_loosePath = QPainterPath(m_committedEnd);
    drawWaitingPieces();
    drawStraightEnd(m_loosePath, point);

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
    QPainterPath path = m_committedPath;
    path.connectPath(m_loosePath);
    return path;
}

QPainterPath CurveMPGenerator::pathNear(const QRectF &rect) const
{
    QPainterPath path = m_committedBlocks.piecesNear(m_committedPath, rect);
    if (!path.isEmpty() && path.currentPosition() == m_committedEnd)
        path.connectPath(m_loosePath);
    else
        path.addPath(m_loosePath);
    return path;
}

QRectF CurveMPGenerator::pathRect() const
{
    const QRectF committed = m_committedBlocks.rect();
    if (m_loosePath.isEmpty())
        return committed;
    const QRectF loose = m_loosePath.controlPointRect();
    if (m_committedCount == 0)
        return loose;
    return QRectF(QPointF(qMin(committed.left(), loose.left()), qMin(committed.top(), loose.top())),
                  QPointF(qMax(committed.right(), loose.right()), qMax(committed.bottom(), loose.bottom())));
}

QPainterPath CurveMPGenerator::tipPath(int width)
{
    if (!m_tipEnabled)
        return {};
    if (width != m_tipWidth)
        m_tipPathCache = QPainterPath();
    if (m_tipPathCache.isEmpty() && !m_tipPoints.isEmpty()) {
        const CurveGeneratorConfig &config = curveGeneratorConfig();
        m_tipPathCache =
            makeTipPath(width, width < largePenWidth ? config.minStrokeWidthRatio : config.minStrokeWidthRatioLarge);
        m_tipWidth = width;
    }
    return m_tipPathCache;
}

bool CurveMPGenerator::isBetweenShortPieces(int index) const
{
    return m_segmentLengths.at(index - 1) <= shortPiece && m_segmentLengths.at(index) <= shortPiece;
}

QPointF CurveMPGenerator::meanOfThree(int index) const
{
    return (m_points.at(index - 1) + m_points.at(index) + m_points.at(index + 1)) / 3;
}

QPointF CurveMPGenerator::weightedMean(int index) const
{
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
    return (m_smoothedPoints.at(index) + m_smoothedPoints.at(index + 1)) / 2;
}

void BezierCurveMPGenerator::drawPiece(QPainterPath &path, int index) const
{
    path.quadTo(m_smoothedPoints.at(index), pieceEnd(index));
}

void BezierCurveMPGenerator::drawEnd(QPainterPath &path, const QPointF &control, const QPointF &end) const
{
    path.quadTo(control, end);
}

void BezierCurveMPGenerator::drawStraightEnd(QPainterPath &path, const QPointF &end) const
{
    path.quadTo(m_smoothedPoints.last(), m_points.last());
    path.lineTo(end);
}

QPainterPath BezierCurveMPGenerator::makeTipPath(int width, double ratio) const
{
    return makeBezierTipPath(m_committedEnd, m_tipPoints, m_points.last(), width, ratio);
}

QVector<CurveSegment> BezierCurveMPGenerator::segments() const
{
    if (m_points.size() < 2)
        return {};
    const QPointF newest = m_points.last();
    if (m_points.size() == 2)
        return {{m_points.first(), m_points.first(), newest}, {newest, m_smoothedPoints.last(), newest}};

    QVector<CurveSegment> segments;
    segments.reserve(m_smoothedPoints.size());
    QPointF from = m_points.first();
    for (int i = 0; i < m_smoothedPoints.size() - 1; ++i) {
        const QPointF to = pieceEnd(i);
        segments.append({from, m_smoothedPoints.at(i), to});
        from = to;
    }
    segments.append({from, m_smoothedPoints.last(), newest});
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

void LineCurveMPGenerator::drawPiece(QPainterPath &path, int index) const
{
    path.lineTo(m_smoothedPoints.at(index));
}

void LineCurveMPGenerator::drawEnd(QPainterPath &path, const QPointF &, const QPointF &end) const
{
    path.lineTo(end);
}

void LineCurveMPGenerator::drawStraightEnd(QPainterPath &path, const QPointF &end) const
{
    path.lineTo(m_smoothedPoints.last());
    path.lineTo(end);
}

QPainterPath LineCurveMPGenerator::makeTipPath(int width, double ratio) const
{
    return makeLineTipPath(m_committedEnd, m_tipPoints, m_points.last(), width, ratio);
}

QVector<CurveSegment> LineCurveMPGenerator::segments() const
{
    QVector<CurveSegment> segments;
    segments.reserve(m_smoothedPoints.size());
    for (int i = 0; i < m_smoothedPoints.size(); ++i) {
        const QPointF from = m_smoothedPoints.at(i);
        segments.append({from, from, i + 1 < m_smoothedPoints.size() ? m_smoothedPoints.at(i + 1) : m_points.last()});
    }
    return segments;
}
