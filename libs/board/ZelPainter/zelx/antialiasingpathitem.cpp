#include "zelx/antialiasingpathitem.h"

#include "zelgraphicsscene.h"
#include "zelx/zelxstrokebase.h"

#include <QPainter>
#include <QPen>
#include <QStyleOptionGraphicsItem>

#include <cmath>

namespace {

/** Room for the soft edge of the line. */
constexpr double softEdge = 2.0;
/** Lines of more points are painted from the pieces near the place. */
constexpr int shortLine = 130;

/**
 * The path's own fill polygon without corners that nobody would see. Its way from part to part runs there and back:
 * with a corner less on one of them a hair would show between the parts.
 */
QPolygonF fillPolygon(const QPainterPath &area, const QTransform &scale, double invisible)
{
    QPolygonF polygon;
    const QList<QPolygonF> parts = area.toSubpathPolygons(scale);
    for (const QPolygonF &part : parts) {
        const bool isFirst = polygon.isEmpty();
        polygon += withoutFlatCorners(part, invisible);
        if (!part.isClosed())
            polygon.append(part.first());
        if (!isFirst)
            polygon.append(polygon.first());
    }
    return polygon;
}

QRectF grown(const QRectF &rect, double margin)
{
    return rect.adjusted(-margin, -margin, margin, margin);
}

/**
 * The erased path around a place. A step of the eraser repaints many strokes in one place; clipping each of them with
 * the whole path, which has thousands of pieces after a while, would take longer than the step.
 */
QPainterPath erasedNear(const QPainterPath &erased, const QRectF &rect)
{
    static QPainterPath source;
    static QRectF area;
    static QPainterPath part;
    if (!erased.controlPointRect().intersects(rect))
        return {};
    if (source != erased || !area.contains(rect)) {
        const double reserve = 50;
        area = grown(source == erased ? area | rect : rect, reserve);
        source = erased;
        QPainterPath frame;
        frame.addRect(area);
        part = erased.intersected(frame);
    }
    return part;
}

} // namespace

AntialiasingPathItem::AntialiasingPathItem(ZelXStrokeBase *owner)
    : m_owner(owner)
{
    // Without this the painter is told to paint everything.
    setFlag(ItemUsesExtendedStyleOption);
}

void AntialiasingPathItem::forgetArea()
{
    m_area = QPolygonF();
}

/**
 * What only painting needs goes with the place on the board: removed strokes stay in the undo history for long. Those
 * of single letters keep their little, or a page of them would take twice as long to come back.
 */
QVariant AntialiasingPathItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemSceneHasChanged && !scene()) {
        const int cornersOfALetter = 256;
        if (m_area.size() > cornersOfALetter)
            forgetArea();
        m_owner->packCurve();
    }
    return QGraphicsPathItem::itemChange(change, value);
}

QRectF AntialiasingPathItem::boundingRect() const
{
    return m_owner->boundingRect();
}

void AntialiasingPathItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    const bool wasSmooth = painter->testRenderHint(QPainter::Antialiasing);
    painter->setRenderHint(QPainter::Antialiasing);
    clipErased(painter, *m_owner, *this, option->exposedRect);
    if (pen().style() != Qt::SolidLine) {
        // Dashes count from the beginning of the line.
        painter->setPen(pen());
        painter->setBrush(Qt::NoBrush);
        painter->drawPath(m_owner->dashedLine());
    } else {
        painter->setPen(Qt::NoPen);
        painter->setBrush(pen().brush());
        // The area of a short line is worked out once and then only filled, or a page turn would take twice as long.
        if (m_owner->isDrawFinished() && m_owner->getPoints().size() <= shortLine)
            painter->drawPolygon(wholeArea(painter->worldTransform()), Qt::WindingFill);
        else
            painter->drawPath(m_owner->inkArea(grown(option->exposedRect, pen().widthF() / 2 + softEdge)));
    }
    painter->setRenderHint(QPainter::Antialiasing, wasSmooth);
}

/** With edges so short that the painter would make the same of the curves at this scale. */
const QPolygonF &AntialiasingPathItem::wholeArea(const QTransform &world)
{
    const QSizeF scale(std::hypot(world.m11(), world.m12()), std::hypot(world.m21(), world.m22()));
    if (m_area.isEmpty() || m_areaScale != scale) {
        m_areaScale = scale;
        // The painter cuts curves twice as fine as a path does.
        const QTransform fine = QTransform::fromScale(2 * scale.width(), 2 * scale.height());
        const double invisible = 0.1;
        m_area = fine.inverted().map(fillPolygon(m_owner->inkArea(boundingRect()), fine, invisible));
        m_owner->packCurve();
    }
    return m_area;
}

void clipErased(QPainter *painter, const ZelXShape &stroke, const QGraphicsItem &item, const QRectF &exposed)
{
    if (!stroke.isErasing() || stroke.isLockAll() || !stroke.isDrawFinished() || !stroke.getScene())
        return;
    const QTransform toScene = item.sceneTransform();
    const QPainterPath erased = erasedNear(stroke.getScene()->getErasedPath(), toScene.mapRect(exposed));
    if (erased.isEmpty())
        return;
    QPainterPath clip;
    clip.addRect(grown(exposed, softEdge));
    painter->setClipPath(clip.subtracted(toScene.inverted().map(erased)), Qt::IntersectClip);
}
