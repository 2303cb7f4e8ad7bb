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
/** Lines of more pieces are painted from the pieces near the place. */
constexpr int shortLine = 400;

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

AntialiasingPathItem::AntialiasingPathItem(const ZelXStrokeBase *owner, Role role)
    : m_owner(owner)
    , m_role(role)
{
    // Without this the painter is told to paint everything.
    setFlag(ItemUsesExtendedStyleOption);
}

void AntialiasingPathItem::setLivePath(const QPainterPath &path)
{
    m_live = true;
    setShownPath(path);
}

void AntialiasingPathItem::setLiveCurve(const ICurveGenerator *generator)
{
    m_live = true;
    setShownPath(QPainterPath());
    m_generator = generator;
}

void AntialiasingPathItem::setFinalPath(const QPainterPath &path)
{
    // The live path came without a notice, so the base may find nothing new in this one.
    prepareGeometryChange();
    update();
    m_live = false;
    setShownPath(path);
    setPath(path);
}

void AntialiasingPathItem::setShownPath(const QPainterPath &path)
{
    m_generator = nullptr;
    m_path = path;
    m_blocks = PathBlocks();
    m_outline = QPainterPath();
    m_area.clear();
    m_cachedRect = QRectF();
}

QPainterPath AntialiasingPathItem::shownPath() const
{
    return m_generator ? m_generator->path() : m_path;
}

QRectF AntialiasingPathItem::boundingRect() const
{
    if (m_generator)
        return grown(m_generator->pathRect(), pen().widthF());
    if (m_cachedRect.isNull() && !m_path.isEmpty()) {
        if (m_live)
            m_cachedRect = grown(m_path.controlPointRect(), pen().widthF());
        else if (m_role == Curve)
            m_cachedRect = grown(m_path.boundingRect(), m_owner->lineReach());
        else
            m_cachedRect = m_path.boundingRect();
    }
    return m_cachedRect;
}

QPainterPath AntialiasingPathItem::shape() const
{
    const QPainterPath path = shownPath();
    if (path.isEmpty() || m_role == Tail)
        return path;
    return strokeOutline(path, m_owner->outlineWidth());
}

void AntialiasingPathItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    const bool wasSmooth = painter->testRenderHint(QPainter::Antialiasing);
    painter->setRenderHint(QPainter::Antialiasing);
    clipErased(painter, *m_owner, *this, option->exposedRect);
    // One call for the whole line: drawn piece by piece, a see-through line would show its joints.
    if (isFilled()) {
        painter->setPen(Qt::NoPen);
        painter->setBrush(m_role == Curve ? pen().brush() : brush());
        painter->drawPolygon(filledArea(painter->worldTransform()), Qt::WindingFill);
    } else {
        painter->setPen(pen());
        painter->setBrush(brush());
        painter->drawPath(visiblePath(option->exposedRect));
    }
    painter->setRenderHint(QPainter::Antialiasing, wasSmooth);
}

/** The area of a finished line is worked out once and then only filled, or a page turn would take twice as long. */
bool AntialiasingPathItem::isFilled() const
{
    if (m_live)
        return false;
    return m_role == Tail || (pen().style() == Qt::SolidLine && m_path.elementCount() <= shortLine);
}

/** With edges so short that the painter would make the same of the curves at this scale. */
const QPolygonF &AntialiasingPathItem::filledArea(const QTransform &world)
{
    if (m_role == Curve && (m_outline.isEmpty() || m_outlineWidth != pen().widthF())) {
        m_outlineWidth = pen().widthF();
        m_outline = QPainterPathStroker(pen()).createStroke(m_path);
        m_area.clear();
    }
    const QSizeF scale(std::hypot(world.m11(), world.m12()), std::hypot(world.m21(), world.m22()));
    if (m_area.isEmpty() || m_areaScale != scale) {
        m_areaScale = scale;
        // The painter cuts curves twice as fine as a path does.
        const QTransform fine = QTransform::fromScale(2 * scale.width(), 2 * scale.height());
        m_area = fine.inverted().map((m_role == Curve ? m_outline : m_path).toFillPolygon(fine));
    }
    return m_area;
}

QPainterPath AntialiasingPathItem::visiblePath(const QRectF &exposed)
{
    // Dashes count from the beginning of the line.
    if (m_role == Tail || pen().style() != Qt::SolidLine)
        return shownPath();
    const QRectF near = grown(exposed, pen().widthF() / 2 + softEdge);
    if (m_generator)
        return m_generator->pathNear(near);
    m_blocks.extend(m_path);
    return m_blocks.piecesNear(m_path, near);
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
