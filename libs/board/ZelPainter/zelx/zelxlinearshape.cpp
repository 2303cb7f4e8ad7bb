/*
 * Keeps the pen, the dash pattern and the anchor of items drawn with a pen, and works out their
 * boxes. The pattern is taken from the board in the constructor, width and colour only in
 * initPenDrawnItem, once the graphics item exists. Draw records carry width, colour and pattern in
 * that order, and getPen turns these values into a QPen. The geometry helpers constrain points
 * while an item is drawn or pinched.
 */
#include "zelx/zelxlinearshape.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/dashpattern.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>
#include <QDebug>
#include <QGraphicsItem>

#include <cmath>

namespace {

const double samePlace = 1e-6;
/** Of the pens in draw records. */
const int widestPen = 50;
/** How far inside the visible board a pinched item is kept. */
const double visibleMargin = 48.0;
/** Sizes below it are refused while the pen sets the size. */
const double freeScaleMinimum = 30.0;

/** How far to move a span so that its nearer end comes back to the visible one. */
double pushBack(double position1, double position2, double visibleFrom, double visibleTo)
{
    const double from = qMin(position1, position2);
    const double to = qMax(position1, position2);
    if (to < visibleFrom)
        return visibleFrom - to;
    return from > visibleTo ? visibleTo - from : 0;
}

/**
 * Square ends close the gaps that are no longer than the pen is wide. Finer patterns than the board's own look solid,
 * too, and painting them can take minutes.
 */
bool hasGaps(const QVector<double> &dashes, double width)
{
    const double shortestMean = 4;
    double total = 0, longestGap = 0;
    for (int i = 0; i < dashes.size(); ++i) {
        total += dashes.at(i);
        if (i % 2 != 0)
            longestGap = qMax(longestGap, dashes.at(i));
    }
    // Odd entries are gaps, so {8, 8} at width 4 stays dashed. {2, 2} at width 1 has a wide enough
    // gap, but its total of 4 is below 4 * 2 and it turns solid. An empty pattern has a longest
    // gap of 0 and is solid, too.
    return longestGap > width && total >= shortestMean * dashes.size();
}

} // namespace

ZelXLinearShape::ZelXLinearShape(ZelGraphicsScene *scene)
    : ZelXShape(scene)
{
    const PaintParam *param = scene->getPaintParam();
    setDashPattern(dashPattern(param->getLineStyle(), param->getLineWidth()));
}

ZelXLinearShape::~ZelXLinearShape() = default;

void ZelXLinearShape::initPenDrawnItem(QGraphicsItem *item)
{
    const PaintParam *param = m_scene->getPaintParam();
    m_penWidth = drawnWidth(param->getLineWidth());
    setLineColor(param->getLineColor());
    // The board selects and moves items itself.
    item->setFlags(QGraphicsItem::ItemSendsGeometryChanges);
    followBoardTool(this);
}

int ZelXLinearShape::drawnWidth(int chosen)
{
    // A chosen 0 becomes 1, and 80 becomes 50.
    return qBound(1, chosen, widestPen);
}

void ZelXLinearShape::setDrawPen(int width, const ZelXColor &colour, const QVector<double> &dashes)
{
    ZelXShape::setDrawPen(drawnWidth(width), colour, dashes);
}

void ZelXLinearShape::placeItem(QGraphicsItem *item)
{
    // Taken before the item moves: the update below joins the old and the new bounds, and without
    // the old ones a trace of the item could stay on the board.
    const QRectF before = item->sceneBoundingRect();
    item->setRotation(m_rotation);
    item->setPos(m_centreX, m_centreY);
    if (item->scene())
        item->scene()->update(before | item->sceneBoundingRect());
}

void ZelXLinearShape::encodeDrawFields(QDataStream &stream)
{
    stream << qint32(drawnWidth(m_penWidth)) << m_lineColor;
    writeDashPattern(stream);
}

void ZelXLinearShape::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &)
{
    // Same order as in encodeDrawFields. The pen is updated last, when width, colour and pattern
    // are all known.
    readDrawPen(stream);
    readDashPattern(stream);
    updatePen();
}

void ZelXLinearShape::readDrawPen(QDataStream &stream)
{
    // A stream that ends early leaves 0 here, which drawnWidth raises to 1.
    qint32 penWidth = 0;
    ZelXColor colour;
    stream >> penWidth >> colour;
    // No board sends a wider one, and all take it for the same.
    m_penWidth = penWidth > widestPen ? 1 : drawnWidth(penWidth);
    setLineColor(colour);
}

ZelXPenRecord ZelXLinearShape::takePenRecord(QDataStream &stream)
{
    const ZelXPenRecord record = readPenRecord(stream, m_scene);
    m_penWidth = record.penWidth;
    // Without a pattern hasGaps finds no gap, so getPen takes its solid branch.
    setDashPattern({});
    setLineColor(record.colour);
    return record;
}

bool ZelXLinearShape::isUsablePoint(QPointF point)
{
    if (UBGeometryUtils::isBoardPoint(point))
        return true;
    qCWarning(logBoard) << "invalid point" << point;
    return false;
}

bool ZelXLinearShape::isUsableGeometry(QPointF p1, QPointF p2) const
{
    if (UBGeometryUtils::isBoardPoint(p1) && UBGeometryUtils::isBoardPoint(p2))
        return true;
    qCWarning(logBoard) << "stored item without usable geometry:" << m_type << m_itemId.toString();
    return false;
}

QPen ZelXLinearShape::getPen() const
{
    // Qt counts dashes in pen widths, the board in scene pixels.
    const double unit = qMax(1, m_penWidth);
    if (m_lineStyle == 0 || !hasGaps(m_dashPattern, unit))
        return PaintParam::createPen(m_penWidth, getLineColor());

    // A copy is divided, so the stored pattern stays in scene pixels: {12, 8} at width 4 becomes
    // {3, 2} for Qt.
    QVector<qreal> dashes = m_dashPattern;
    for (qreal &dash : dashes)
        dash /= unit;
    QPen pen;
    pen.setDashPattern(dashes);
    pen.setWidth(m_penWidth);
    pen.setColor(getLineColor());
    // Square caps lengthen a dash by half the pen width at both ends, so a gap of 8 at width 4
    // shows as 4. hasGaps relies on this when it compares gaps with the width.
    pen.setCapStyle(Qt::SquareCap);
    pen.setJoinStyle(Qt::RoundJoin);
    return pen;
}

bool ZelXLinearShape::isRefusedSize(const QRectF &bounds) const
{
    ZelGraphicsView *view = getView();
    // The bounds have to lie wholly inside the visible board. Without a view only the minimum size
    // counts.
    const bool isOutside = view && !view->getVisibleSceneRect().contains(bounds);
    const bool isTooSmall = bounds.width() < freeScaleMinimum || bounds.height() < freeScaleMinimum;
    if (isOutside)
        qCWarning(logBoard) << "newSceneRectF out of view screen.";
    // Small ellipses and circles are refused as well, only without the warning.
    if (isTooSmall && m_type != ShapeEllipse && m_type != ShapeCircle)
        qCWarning(logBoard) << "newSceneRectF out of the minimum region.";
    return isOutside || isTooSmall;
}

void ZelXLinearShape::keepInSight(QPointF &p1, QPointF &p2) const
{
    ZelGraphicsView *view = getView();
    if (!view)
        return;
    const QRectF visible =
        view->getVisibleSceneRect().adjusted(visibleMargin, visibleMargin, -visibleMargin, -visibleMargin);
    // One corner or the middle in sight is enough to leave the box alone.
    if (visible.contains(p1) || visible.contains(p2) || visible.contains((p1 + p2) / 2))
        return;
    // Both corners move by the same vector, which keeps the size. With x visible from 48 to 952,
    // corners at x -200 and -100 move by 148 to -52 and 48.
    const QPointF move(pushBack(p1.x(), p2.x(), visible.left(), visible.right()),
                       pushBack(p1.y(), p2.y(), visible.top(), visible.bottom()));
    p1 += move;
    p2 += move;
}

bool ZelXLinearShape::isSamePoint(QPointF a, QPointF b)
{
    return std::abs(b.x() - a.x()) <= samePlace && std::abs(b.y() - a.y()) <= samePlace;
}

bool ZelXLinearShape::hasSameCoordinate(QPointF a, QPointF b)
{
    return std::abs(b.x() - a.x()) <= samePlace || std::abs(b.y() - a.y()) <= samePlace;
}

void ZelXLinearShape::nudgePoint(QPointF &point)
{
    // Two points on the same spot span 1 by 1 after this.
    point += QPointF(1, 1);
}

QPointF ZelXLinearShape::squarePoint(QPointF point) const
{
    const QPointF offset = point - m_anchorPoint;
    // The longer offset sets the side: from anchor (10, 10) a point at (40, -5) gives 30 and the
    // corner (40, -20). An offset of exactly 0 counts as negative, so a point straight below the
    // anchor leads to the lower left.
    const double side = qMax(std::abs(offset.x()), std::abs(offset.y()));
    return m_anchorPoint + QPointF(offset.x() > 0 ? side : -side, offset.y() > 0 ? side : -side);
}

void ZelXLinearShape::updateAnchorRect(QPointF point)
{
    updateBoundingRect(point);
    m_width = std::abs(point.x() - m_anchorPoint.x());
    m_height = std::abs(point.y() - m_anchorPoint.y());
    // The drawing may run in any direction; the origin is the upper left corner. Anchor (50, 80)
    // and point (20, 100) give origin (20, 80), size 30 by 20 and centre (35, 90).
    m_originX = qMin(m_anchorPoint.x(), point.x());
    m_originY = qMin(m_anchorPoint.y(), point.y());
    m_centreX = m_originX + m_width / 2;
    m_centreY = m_originY + m_height / 2;
}

QVector<ZelXTabletPoint> ZelXLinearShape::getDrawPoints(const ZelXTabletPoint &point, Qt::KeyboardModifiers modifiers)
{
    if (modifiers & Qt::ShiftModifier)
        return {ZelXTabletPoint(squarePoint(point.pos()))};
    return {point};
}
