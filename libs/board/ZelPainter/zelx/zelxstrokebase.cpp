#include "zelx/zelxstrokebase.h"

#include "view/boardpictures.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/antialiasingpathitem.h"
#include "zelx/curvegeneratorconfig.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxdatamgr.h"

#include <QLineF>
#include <QPen>
#include <QtMath>

#include <cmath>
#include <utility>

namespace {

constexpr double softEdge = 0.5;
/** Shorter jumps after a straight piece get no points in between. */
constexpr double shortestStraight = 6;

CurveGeneratorConfig boardConfig(const ZelGraphicsScene &scene)
{
    CurveGeneratorConfig config;
    config.curveAlgorithm = scene.curveAlgorithm();
    config.minPointsWhenHasStroke = scene.minPointCountWhenStartStroke();
    config.maxStrokePoints = scene.maxStrokePointCount();
    config.minStrokeWidthRatio = scene.minStrokeWidthRatioSmall();
    config.minStrokeWidthRatioLarge = scene.minStrokeWidthRatioLarge();
    config.pointSpaceForJudgeHasStroke = scene.pointSpaceForJudgeHasStroke();
    config.pointCountForJudgeHasStroke = int(scene.pointCountForJudgeHasStroke());
    return config;
}

std::unique_ptr<ICurveGenerator> makeGenerator(int algorithm)
{
    if (algorithm == 0)
        return std::make_unique<BezierCurveMPGenerator>();
    return std::make_unique<LineCurveMPGenerator>();
}

} // namespace

ZelXStrokeBase::ZelXStrokeBase(int type, ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsItemGroup(parent)
    , m_generator(makeGenerator(scene->curveAlgorithm()))
{
    m_type = type;
    setHandlesChildEvents(false);
    installCurveGeneratorConfig(boardConfig(*scene));
    initPenDrawnItem(this);
    // A repaint elsewhere need not look at the path items. Nobody takes notices of moves, so it sends none.
    QGraphicsItemGroup::setFlags(ItemContainsChildrenInShape);
}

ZelXStrokeBase::~ZelXStrokeBase()
{
    // It shows the generator's curve, which goes before the children of the group would.
    delete m_curveItem;
}

ZelXShape *ZelXStrokeBase::clone()
{
    auto *copy = dynamic_cast<ZelXStrokeBase *>(ZelXLinearShape::clone());
    if (!copy)
        return nullptr;
    copy->m_generator = m_generator->clone();
    copy->m_centreOffset = m_centreOffset;
    if (hasPoint()) {
        copy->ensureCurveItem();
        if (m_drawFinished)
            copy->showFinal();
        else
            copy->finishGeometry();
        copy->updateCacheMode();
    }
    copy->updateGeometry();
    return copy;
}

void ZelXStrokeBase::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

void ZelXStrokeBase::setSmoothEnabled(bool on)
{
    m_flags = on ? m_flags & ~quint32(FlagNoTail) : m_flags | FlagNoTail;
    m_generator->setTipEnabled(on);
}

QVector<ZelXTabletPoint> ZelXStrokeBase::getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers)
{
    const bool afterStraight = m_afterStraight;
    m_afterStraight = modifiers & Qt::ShiftModifier;
    if (m_afterStraight)
        return {};

    QVector<ZelXTabletPoint> points;
    if (afterStraight && hasPoint()) {
        // Short collinear pieces at both ends keep the smoothing from bending the straight piece. None of the last ones
        // is so long that the pen would seem to move fast, which gives a tail.
        const QLineF line(getPoints().last(), point.pos());
        const double length = line.length();
        if (length >= shortestStraight) {
            for (double distance : {1.0, 2.0, length - 4, length - 3, length - 2, length - 1})
                points.append(ZelXTabletPoint(line.pointAt(distance / length)));
        }
    }
    points.append(ZelXTabletPoint(point.pos()));
    return points;
}

void ZelXStrokeBase::drawPt(QPointF point, bool, bool liveTail)
{
    m_lastPointValid = UBGeometryUtils::isBoardPoint(point);
    if (!m_lastPointValid)
        return;
    m_drawFinished = false;
    m_loading = m_scene->getDataMgr() && m_scene->getDataMgr()->isLoading();
    m_liveTail = liveTail;
    if (!canHaveTail())
        setSmoothEnabled(false);
    startPanelAcceleration(point);
    ensureCurveItem();
    updateBoundingRect(point);

    m_generator->setTipEnabled(isSmoothEnabled());
    m_generator->setTipWidth(drawnWidth());
    m_generator->setDirtyRectEnabled(isLiveTailActive());
    QRectF dirty;
    m_generator->addPoint(point, dirty);
    showLive();
}

void ZelXStrokeBase::drawingPt(QPointF point)
{
    if (!hasPoint()) {
        drawPt(point, true, m_liveTail);
        return;
    }
    m_lastPointValid = UBGeometryUtils::isBoardPoint(point);
    if (m_lastPointValid && !isSamePoint(getPoints().last(), point))
        addPoints({point});
}

void ZelXStrokeBase::drawingPts(QVector<ZelXTabletPoint> points)
{
    for (const ZelXTabletPoint &point : points)
        m_lastPointValid = m_lastPointValid && UBGeometryUtils::isBoardPoint(point.pos());
    if (!m_lastPointValid || points.isEmpty())
        return;

    QVector<QPointF> kept;
    kept.reserve(points.size());
    for (const ZelXTabletPoint &point : points) {
        const bool first = kept.isEmpty();
        if ((first && !hasPoint()) || !isSamePoint(first ? getPoints().last() : kept.last(), point.pos()))
            kept.append(point.pos());
    }
    addPoints(kept);
}

void ZelXStrokeBase::addPoints(const QVector<QPointF> &points)
{
    if (m_drawFinished)
        restoreLivePaths();
    for (const QPointF &point : points)
        updateBoundingRect(point);
    QRectF dirty;
    m_generator->addPoints(points, dirty);
    showLive();
    if (isLiveTailActive())
        updateDirtyRect(dirty);
    m_afterStraight = false;
}

void ZelXStrokeBase::drawEnd()
{
    if (m_drawFinished || !hasPoint())
        return;
    stopPanelAcceleration();
    m_drawFinished = true;
    finishGeometry();
    updateCacheMode();
    updateGeometry(); // a stroke that was read may be turned
}

/** Makes the curve from its points alone, as every reader of the stroke does. */
void ZelXStrokeBase::redrawCurve()
{
    const QVector<QPointF> points = getPoints();
    m_generator = makeGenerator(m_scene->curveAlgorithm());
    m_generator->setTipEnabled(isSmoothEnabled());
    m_generator->setTipWidth(drawnWidth());
    m_generator->setDirtyRectEnabled(isLiveTailActive());
    QRectF dirty;
    m_generator->addPoints(points, dirty);
    showLive();
}

/** Moves the stroke from scene coordinates to its own, around the centre. */
void ZelXStrokeBase::finishGeometry()
{
    m_centreX = m_originX + m_width / 2;
    m_centreY = m_originY + m_height / 2;
    m_centreOffset = QPointF(m_centreX, m_centreY);
    showFinal();
    QGraphicsItemGroup::setPos(m_centreOffset);
}

/** The whole line, the tail too, as it was drawn. */
QVector<CurveSegment> ZelXStrokeBase::pieces() const
{
    QVector<CurveSegment> pieces = m_generator->segments();
    // Of two points the generator tells a second piece, which runs back over the first.
    if (getPoints().size() == 2)
        pieces.resize(1);
    return pieces;
}

/** The middle of the whole line in the item's own coordinates. */
QPainterPath ZelXStrokeBase::centreLine() const
{
    if (getPoints().size() < 2)
        return m_generator->path().translated(-m_centreOffset);
    QPainterPath line(getPoints().first() - m_centreOffset);
    line.setFillRule(Qt::WindingFill);
    for (const CurveSegment &piece : pieces())
        addCurvePiece(line, piece.control - m_centreOffset, piece.end - m_centreOffset);
    // Of a trembling hand it may be a single place.
    return line.elementCount() > 1 ? line : m_generator->path().translated(-m_centreOffset);
}

QVector<InkPiece> ZelXStrokeBase::ink() const
{
    QVector<InkPiece> ink = m_generator->line(drawnWidth());
    ink += m_generator->tail(drawnWidth());
    return ink;
}

QVector<QVector2D> ZelXStrokeBase::inkOutline(double tolerance) const
{
    QVector<InkPiece> pieces = ink();
    for (auto &[way, startWidth, endWidth] : pieces)
        way = {way.start - m_centreOffset, way.control - m_centreOffset, way.end - m_centreOffset};
    return ::inkOutline(pieces, tolerance);
}

/** What a turned stroke turns around, also when it was stored: the middle of the line with the tail's sampled outline.
 */
QPointF ZelXStrokeBase::turningPoint() const
{
    if (m_rotation == 0 || m_lineStyle != 0)
        return boundingRect().center();
    const QRectF rect = inkRect(m_generator->line(drawnWidth())) | m_generator->tipPath(drawnWidth()).boundingRect();
    return rect.center() - m_centreOffset;
}

QPainterPath ZelXStrokeBase::inkArea(const QRectF &near) const
{
    const QPainterPath line = m_generator->pathNear(near.translated(m_centreOffset)).translated(-m_centreOffset);
    if (getPoints().size() == 1)
        return strokeOutline(line, drawnWidth());
    const QPainterPath tail = m_generator->tipPath(drawnWidth());
    QPainterPath area = openStrokeOutline(line, drawnWidth());
    // Under a tail the round end stays inside of its soft edge. It shows where a wide pen has a short tail.
    const double endWidth = tail.isEmpty() ? drawnWidth() : qMax(drawnWidth() - 2, 0);
    area.addPath(roundEnd(line, endWidth));
    area.addPath(tail.translated(-m_centreOffset));
    area.setFillRule(Qt::WindingFill);
    return area;
}

bool ZelXStrokeBase::isLongNear(const QRectF &near) const
{
    const int many = 300;
    return getPoints().size() > many && m_generator->pathNear(near.translated(m_centreOffset)).elementCount() > many;
}

QPainterPath ZelXStrokeBase::dashedLine() const
{
    return m_drawFinished ? centreLine() : m_generator->path();
}

void ZelXStrokeBase::packCurve()
{
    if (m_drawFinished)
        m_generator->pack();
}

/** More points have come for a finished stroke. */
void ZelXStrokeBase::restoreLivePaths()
{
    m_drawFinished = false;
    m_centreOffset = QPointF();
    QGraphicsItemGroup::setPos(0, 0);
    restack();
    updateCacheMode();
}

void ZelXStrokeBase::ensureCurveItem()
{
    if (m_curveItem)
        return;
    m_curveItem = new AntialiasingPathItem(this);
    // Without the group's reckoning of its bounds: it has its own.
    m_curveItem->setParentItem(this);
    showPen();
}

void ZelXStrokeBase::showPen()
{
    // Most strokes of a page have the same one. To make a pen takes long, and each would keep its own.
    static QPen latest(Qt::NoPen);
    const bool isLatest = m_lineStyle == 0 && latest.style() == Qt::SolidLine && latest.width() == drawnWidth() &&
                          latest.color() == drawnColor();
    if (!isLatest)
        latest = curvePen();
    m_curveItem->setPen(latest);
}

QPen ZelXStrokeBase::curvePen() const
{
    if (m_lineStyle != 0 && !isLongerThanDot())
        return QPen(drawnColor(), drawnWidth(), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    QPen pen = getPen();
    pen.setWidth(drawnWidth());
    pen.setColor(drawnColor());
    return pen;
}

double ZelXStrokeBase::lineReach() const
{
    return drawnWidth() / 2.0 * (m_lineStyle == 0 ? 1.0 : M_SQRT2);
}

/** The painter leaves out most of a thin dash that turns back. A line without gaps needs none. */
bool ZelXStrokeBase::isLongerThanDot() const
{
    const double tremor = 2;
    const QVector<QPointF> &points = getPoints();
    double length = 0, farthest = 0;
    for (int i = 1; i < points.size(); ++i) {
        length += QLineF(points.at(i - 1), points.at(i)).length();
        farthest = qMax(farthest, QLineF(points.first(), points.at(i)).length());
        if (length > m_dashPattern.value(0) && farthest > qMax(tremor, m_penWidth / 2.0))
            return true;
    }
    return false;
}

void ZelXStrokeBase::showLive()
{
    m_finalRect = QRectF();
    m_hasGrownUnnoticed = true;
    m_curveItem->forgetOutline();
    if (m_lineStyle != 0)
        m_curveItem->setPen(curvePen());
}

void ZelXStrokeBase::showFinal()
{
    // The line grew without a notice. Now the scene hears where it was, and where it is.
    prepareGeometryChange();
    m_curveItem->update();
    showPen();
    m_curveItem->forgetOutline();
    if (m_lineStyle == 0) {
        m_finalRect = inkRect(ink()).translated(-m_centreOffset);
    } else {
        const double reach = lineReach();
        m_finalRect = centreLine().boundingRect().adjusted(-reach, -reach, reach, reach);
    }
    packCurve();
    prepareGeometryChange();
}

void ZelXStrokeBase::updateDirtyRect(const QRectF &rect)
{
    if (rect.isEmpty() || m_loading)
        return;
    const double reach = lineReach();
    m_scene->update(rect.adjusted(-reach - 1, -reach - 1, reach + 2, reach + 2));
}

/**
 * Long strokes are painted from a pixmap, unless erasers change their look all the time. For pictures of the board it
 * is as large as the stroke, which may come from outside and reach anywhere.
 */
void ZelXStrokeBase::updateCacheMode()
{
    if (!m_curveItem)
        return;
    // On a screen that is scaled by 1.5, pixmaps lie between its pixels and get blurred.
    const ZelGraphicsView *view = getView();
    const bool isSharp = !view || std::fmod(view->devicePixelRatioF(), 1) == 0;
    const bool cached = m_drawFinished && !m_erasing && isSharp &&
                        getPoints().size() > m_scene->cacheCurvePointsCountThreshould() &&
                        m_finalRect.width() * m_finalRect.height() < BoardPictures::MostPixels;
    const CacheMode mode = cached ? DeviceCoordinateCache : NoCache;
    m_curveItem->setCacheMode(mode);
    // Where hundreds of items move, the exposed place has thousands of parts: looking through them for each stroke
    // takes far longer than filling it.
    m_curveItem->setFlag(ItemUsesExtendedStyleOption, !m_drawFinished || m_erasing);
}

void ZelXStrokeBase::setErasing(bool on)
{
    ZelXLinearShape::setErasing(on);
    updateCacheMode();
}

void ZelXStrokeBase::updatePen()
{
    if (!m_curveItem)
        return;
    QPen inOtherColour = m_curveItem->pen();
    inOtherColour.setBrush(curvePen().brush());
    if (m_drawFinished && inOtherColour == curvePen()) {
        m_curveItem->setPen(inOtherColour); // the line itself is as it was
    } else if (m_drawFinished) {
        showFinal();
    } else {
        m_curveItem->setPen(curvePen());
        showLive();
    }
}

void ZelXStrokeBase::updateGeometry()
{
    if (!m_drawFinished || !m_curveItem)
        return;
    // What grew without a notice would stay there when the stroke moves on before the next paint.
    if (std::exchange(m_hasGrownUnnoticed, false) && scene())
        scene()->update(sceneBoundingRect());
    QGraphicsItemGroup::setPos(m_centreX, m_centreY);
    showPen();
    if (m_rotation == 0 && rotation() == 0)
        return;
    setTransformOriginPoint(turningPoint());
    QGraphicsItemGroup::setRotation(m_rotation);
}

void ZelXStrokeBase::startPanelAcceleration(const QPointF &point)
{
    ZelGraphicsView *view = getView();
    if (!view || !isPanelAccelerated())
        return;
    view->applyHiteVisionSDKAccelerate(point, drawnWidth(), drawnColor());
    view->accelerateCurve(true);
}

void ZelXStrokeBase::stopPanelAcceleration()
{
    ZelGraphicsView *view = getView();
    if (!view || !isPanelAccelerated())
        return;
    view->revertHiteVisionSDKAccelerate();
    view->accelerateCurve(false);
}

QRectF ZelXStrokeBase::boundingRect() const
{
    if (!m_finalRect.isNull() || !m_curveItem)
        return m_finalRect;
    const double reach = m_curveItem->pen().widthF();
    return m_generator->pathRect().adjusted(-reach, -reach, reach, reach) |
           m_generator->tipPath(drawnWidth()).controlPointRect();
}

QPainterPath ZelXStrokeBase::shape() const
{
    return m_drawFinished ? strokeOutline(centreLine(), m_penWidth + hitMargin) : QPainterPath();
}

double ZelXStrokeBase::hitReach() const
{
    return qMax(lineReach() + softEdge, (m_penWidth + hitMargin) / 2);
}

bool ZelXStrokeBase::contains(const QPointF &point) const
{
    return m_drawFinished && isPathNear(centreLine(), point, hitReach());
}

/** A rubber band asks at every move, and outlines are expensive. */
bool ZelXStrokeBase::collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const
{
    if (mode != Qt::IntersectsItemShape)
        return QGraphicsItemGroup::collidesWithPath(path, mode);
    return m_drawFinished && (path.contains(boundingRect()) || isPathNear(centreLine(), path, hitReach()));
}
