#include "zelx/antialiasingpathitem.h"

#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelx/crowdedfill.h"
#include "zelx/zelxstrokebase.h"

#include <QPaintEngine>
#include <QPainter>
#include <QPen>
#include <QStyleOptionGraphicsItem>
#include <QTimer>

#include <cmath>

namespace {

/** Room for the soft edge of the line. */
constexpr double softEdge = 2.0;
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
    // Without this the painter is told to paint everything. The stroke switches it off when only the outline is left.
    setFlag(ItemUsesExtendedStyleOption);
}

void AntialiasingPathItem::forgetOutline()
{
    m_outline = {};
}

/**
 * What only painting needs goes with the place on the board: removed strokes stay in the undo history for long. Those
 * of single letters keep their little, or a page of them would take twice as long to come back.
 */
QVariant AntialiasingPathItem::itemChange(GraphicsItemChange change, const QVariant &value)
{
    if (change == ItemSceneHasChanged && !scene()) {
        const int cornersOfALetter = 256;
        if (m_outline.size() > cornersOfALetter)
            forgetOutline();
        m_owner->packCurve();
    }
    return QGraphicsPathItem::itemChange(change, value);
}

QRectF AntialiasingPathItem::boundingRect() const
{
    // The scene passes over it. Asked to paint, it would get a pixmap for it first, and keep that.
    if (WindowPainting::isOver())
        return WindowPainting::nowhere();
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
        const QPainterPath line = m_owner->dashedLine();
        const QPolygonF way = line.toSubpathPolygons().value(0);
        if (isCrowdedFor(*painter, way))
            drawCrowded(*painter, way, grown(option->exposedRect, softEdge));
        else
            painter->drawPath(line);
    } else {
        painter->setPen(Qt::NoPen);
        painter->setBrush(pen().brush());
        const QRectF near = grown(option->exposedRect, pen().widthF() / 2 + softEdge);
        // A line under a pen is only painted around it, unless all of the window is.
        if (m_owner->isDrawFinished() || m_owner->isLongNear(near))
            fillOutline(painter, option->exposedRect);
        else
            painter->drawPath(m_owner->inkArea(near));
    }
    painter->setRenderHint(QPainter::Antialiasing, wasSmooth);
    // Else Qt would go on showing the part that was ready in time.
    const bool isKept = painter->device()->devType() == QInternal::Pixmap;
    if (isKept && WindowPainting::isOver())
        QTimer::singleShot(0, m_owner, [this] { update(); });
}

void AntialiasingPathItem::fillOutline(QPainter *painter, const QRectF &exposed)
{
    const QTransform device = painter->deviceTransform();
    const double scale = qMax(std::hypot(device.m11(), device.m12()), std::hypot(device.m21(), device.m22()));
    if (scale <= 0)
        return;
    const bool isNew = m_outline.isEmpty() || m_outlineScale != scale;
    if (isNew) {
        const double invisible = 0.1;
        m_outlineScale = scale;
        m_outline = m_owner->inkOutline(invisible / scale);
        m_owner->packCurve();
    }
    QPolygonF corners;
    corners.reserve(m_outline.size());
    for (const QVector2D &corner : qAsConst(m_outline))
        corners.append(corner.toPointF());
    if (isNew)
        m_isCrowded = isCrowded({corners});
    if (m_isCrowded && painter->paintEngine()->type() == QPaintEngine::Raster)
        fillCrowded(*painter, {corners}, grown(exposed, softEdge));
    else
        painter->drawPolygon(corners.constData(), corners.size(), Qt::WindingFill);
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
