/*
 * Draws a box with the pen and tells whether a point hits it. drawPt fixes the anchor, drawingPt
 * follows the pen, and drawEnd marks the shape as finished and places the item. Each of these
 * announces the geometry change before it alters the box, because the scene needs the old bounds
 * first. placeBox then hands the centre and the local box to the graphics item.
 */
#include "zelx/zelxboxshape.h"

#include "ZelPainterBase/painttypes.h"

#include <QAbstractGraphicsShapeItem>

#include <cmath>

/** A drag this close to a square becomes one. */
static const double squareSnap = 3.0;
/** Records round shares of the whole board, and the error grows with a square that was small. */
static const double squareTolerance = 0.05;
static const double smallestMarkedSquare = 20.0;

ZelXBoxShape::ZelXBoxShape(ZelGraphicsScene *scene, ResizeBy resizeBy)
    : ZelXLinearShape(scene)
    , m_resizeBy(resizeBy)
{}

ZelXBoxShape::~ZelXBoxShape() = default;

void ZelXBoxShape::initBoxItem(QAbstractGraphicsShapeItem *item)
{
    m_item = item;
    initPenDrawnItem(item);
}

void ZelXBoxShape::drawPt(QPointF point, bool, bool)
{
    m_drawFinished = false;
    if (!isUsablePoint(point))
        return;
    announceGeometryChange();
    m_anchorPoint = point;
    // The first rectangle runs to a point two units away, so that a press without a drag already
    // has a size.
    updateAnchorRect(point + QPointF(2, 2));
    placeBox();
}

void ZelXBoxShape::drawingPt(QPointF point)
{
    if (!isUsablePoint(point))
        return;
    announceGeometryChange();
    // The box never loses its width or height.
    if (hasSameCoordinate(point, m_anchorPoint))
        nudgePoint(point);
    updateAnchorRect(point);
    placeBox();
}

ZelXTabletPoint ZelXBoxShape::straightened(const ZelXTabletPoint &point) const
{
    const QPointF offset = point.pos() - m_anchorPoint;
    // An offset of (-50, 48) differs by 2 and becomes (-48, 48): the height decides, and each side
    // keeps its direction. At (50, 53) the difference is 3 and the point stays.
    if (std::abs(std::abs(offset.x()) - std::abs(offset.y())) >= squareSnap)
        return point;
    return ZelXTabletPoint(m_anchorPoint + QPointF(std::copysign(offset.y(), offset.x()), offset.y()));
}

void ZelXBoxShape::drawEnd()
{
    announceGeometryChange();
    m_drawFinished = true;
    updateGeometry();
}

void ZelXBoxShape::placeBox()
{
    // The position is the middle and the rectangle lies around (0, 0): a box of 100 by 40 at (10,
    // 10) sits at (60, 30) and reaches from (-50, -20) to (50, 20).
    m_item->setPos(m_centreX, m_centreY);
    setItemRect(localBox());
}

void ZelXBoxShape::updateGeometry()
{
    placeItem(m_item);
}

void ZelXBoxShape::updatePen()
{
    m_item->setPen(getPen());
    m_item->update();
}

void ZelXBoxShape::updatePromptSymbol()
{
    // Nobody draws a sticker for its sides.
    if (m_type == ShapeGradeSticker)
        return;
    if (std::abs(m_width - m_height) < squareTolerance && m_width >= smallestMarkedSquare)
        addPromptSymbol();
    else
        removePromptSymbol();
}

ZelXShape *ZelXBoxShape::clone()
{
    auto *copy = static_cast<ZelXBoxShape *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->placeBox();
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

QRectF ZelXBoxShape::scaledBox() const
{
    const double width = m_width * m_scaleX;
    const double height = m_height * m_scaleY;
    return QRectF(-width / 2, -height / 2, width, height);
}

bool ZelXBoxShape::isHit(const QPointF &point) const
{
    const QPainterPath outline = outlineIn(localBox());
    return isPathNear(outline, point, (m_penWidth + hitMargin) / 2) ||
           (m_fillColor.toQColor().alpha() != 0 && outline.contains(point));
}

QPainterPath ZelXBoxShape::hitArea() const
{
    const QSizeF size(m_width, m_height);
    const bool filled = m_fillColor.toQColor().alpha() != 0;
    // Whatever else comes to shape the area must join this test, or an old area is returned.
    if (m_hitAreaSource.size != size || m_hitAreaSource.penWidth != m_penWidth || m_hitAreaSource.filled != filled) {
        m_hitAreaSource = {size, m_penWidth, filled};
        const QPainterPath outline = outlineIn(localBox());
        m_hitArea = strokeOutline(outline, m_penWidth + hitMargin);
        // Uniting the two takes long. Twice in it, the inside never makes up for the winding of the line.
        m_hitArea.setFillRule(Qt::WindingFill);
        // Where the line winds -1, one outline would bring the sum to 0 and leave a hole; two
        // bring it to 1.
        for (int i = 0; filled && i < 2; ++i)
            m_hitArea.addPath(outline);
    }
    return m_hitArea;
}
