/*
 * Keeps an ellipse round by giving both sides one length: the shorter side of the drag when drawn
 * from a corner, the pen's distance from the centre otherwise.
 */
#include "zelx/zelxcircle.h"

#include "ZelPainterBase/painttypes.h"

#include <cmath>

namespace {

double length(const QPointF &offset)
{
    return std::hypot(offset.x(), offset.y());
}

} // namespace

ZelXCircle::ZelXCircle(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXEllipse(scene, parent)
{
    m_type = ShapeCircle;
}

ZelXCircle::~ZelXCircle() = default;

void ZelXCircle::updateAnchorRect(QPointF point)
{
    const QPointF offset = point - m_anchorPoint;
    if (m_drawFromCenter) {
        spanAroundAnchor(point, length(offset), length(offset));
        return;
    }
    // An offset of (-30, 20) becomes (-20, 20): the shorter side counts and the signs stay.
    const double side = qMin(std::abs(offset.x()), std::abs(offset.y()));
    const QPointF diagonal(offset.x() < 0 ? -side : side, offset.y() < 0 ? -side : side);
    ZelXLinearShape::updateAnchorRect(m_anchorPoint + diagonal);
    // The base class was given the squared point, so the pen's own point is put back.
    m_lastPoint = point;
}

ZelXTabletPoint ZelXCircle::straightened(const ZelXTabletPoint &point) const
{
    return ZelXTabletPoint(squarePoint(point.pos()));
}

void ZelXCircle::deserialize(QDataStream &stream)
{
    readAroundCentre(stream, [](const QPointF &offset) { return QPointF(length(offset), length(offset)); });
}
