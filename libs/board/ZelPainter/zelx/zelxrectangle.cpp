/*
 * Paints a rectangle item and rebuilds it from an older document's pen record by replaying the
 * points as if they were drawn. Box, pen and hit area come from the box base class, which gets its
 * outline from here.
 */
#include "zelx/zelxrectangle.h"

#include "ZelPainterBase/painttypes.h"
#include "zelx/zelxrecord.h"

#include <QPainter>

ZelXRectangle::ZelXRectangle(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXBoxShape(scene, Corners)
    , QGraphicsRectItem(parent)
{
    m_type = ShapeRectangle;
    initBoxItem(this);
}

ZelXRectangle::~ZelXRectangle() = default;

void ZelXRectangle::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

void ZelXRectangle::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = takePenRecord(stream);
    bool started = false;
    for (const QPointF &point : record.points) {
        // Stored points need not be finite. The first usable one opens the drawing, wherever it
        // stands in the record. With none, the drawing is neither begun nor ended.
        if (!isUsablePoint(point))
            continue;
        if (started)
            drawingPt(point);
        else
            drawPt(point, false, true);
        started = true;
    }
    if (started)
        drawEnd();
    m_scaleX = m_scaleY = 1;
}

QPainterPath ZelXRectangle::outlineIn(const QRectF &rect) const
{
    QPainterPath path;
    path.addRect(rect);
    return path;
}

QRectF ZelXRectangle::boundingRect() const
{
    return getPenRect();
}

QPainterPath ZelXRectangle::shape() const
{
    return hitArea();
}

void ZelXRectangle::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    // A box without area paints nothing, not even a line.
    if (m_width <= 0 || m_height <= 0)
        return;
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(pen());
    painter->setBrush(getFillColor());
    painter->drawRect(scaledBox());
}
