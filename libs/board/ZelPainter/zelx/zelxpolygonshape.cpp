/*
 * Collects vertices in scene coordinates while the shape is drawn, and moves them around the
 * middle of their box when it ends. drawPt() starts, drawingPts() appends, and drawEnd() passes
 * everything to placeVertices(); a record takes the same way through readVertices(). In both
 * states pos() plus a vertex is its place in the scene before turning, and the encoding methods
 * rely on that. Hit tests work on the line through the vertices, painting on the polygon of the Qt
 * item.
 */
#include "zelx/zelxpolygonshape.h"

#include "view/windowpainting.h"
#include "zelx/crowdedfill.h"

#include <QDataStream>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

ZelXPolygonShape::ZelXPolygonShape(int type, ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPolygonItem(parent)
{
    m_type = type;
    initPenDrawnItem(this);
    setPen(getPen());
}

ZelXPolygonShape::~ZelXPolygonShape() = default;

void ZelXPolygonShape::drawPt(QPointF point, bool, bool)
{
    m_drawFinished = false;
    m_vertices.clear();
    m_anchorPoint = point;
    // With the centre at 0 the item's coordinates are those of the scene, so incoming points can
    // be stored as they are.
    m_centreX = 0;
    m_centreY = 0;
    placeItem(this);
    drawingPt(point);
}

void ZelXPolygonShape::drawingPt(QPointF point)
{
    drawingPts({ZelXTabletPoint(point)});
}

void ZelXPolygonShape::drawingPts(QVector<ZelXTabletPoint> points)
{
    if (m_drawFinished) {
        // Its end was taken for granted, as when slides change, and comes later.
        m_drawFinished = false;
        // Needs the old pos(), so it comes before the item is moved back: with the item at (100,
        // 50), the vertex (-10, 0) becomes (90, 50) again.
        m_vertices = sceneVertices();
        m_centreX = 0;
        m_centreY = 0;
        placeItem(this);
    }
    for (const ZelXTabletPoint &point : qAsConst(points)) {
        if (isUsablePoint(point.pos())) {
            m_lastPoint = point.pos();
            m_vertices.append(m_lastPoint);
        }
    }
    // A subclass may show something else than the bare vertices until the drawing ends.
    setPolygon(unfinishedPolygon());
}

void ZelXPolygonShape::drawEnd()
{
    if (m_vertices.isEmpty())
        return;
    m_drawFinished = true;
    placeVertices(m_vertices);
}

QVector<QPointF> ZelXPolygonShape::sceneVertices() const
{
    return QPolygonF(m_vertices).translated(pos());
}

void ZelXPolygonShape::placeVertices(const QVector<QPointF> &sceneVertices)
{
    const QPolygonF polygon(sceneVertices);
    const QRectF box = polygon.boundingRect();
    m_originX = box.left();
    m_originY = box.top();
    m_width = box.width();
    m_height = box.height();
    m_centreX = box.center().x();
    m_centreY = box.center().y();
    // From here on the vertices are relative to the middle. (10, 10) and (30, 50) give a box of 20
    // x 40 around (20, 30), and are stored as (-10, -20) and (10, 20).
    m_vertices = polygon.translated(-box.center());
    setPolygon(m_vertices);
    updateGeometry();
}

void ZelXPolygonShape::updateGeometry()
{
    placeItem(this);
}

void ZelXPolygonShape::updatePen()
{
    setPen(getPen());
    update();
}

ZelXShape *ZelXPolygonShape::clone()
{
    auto *copy = static_cast<ZelXPolygonShape *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    // The vertices are relative to the middle already and are copied as they are; updateGeometry()
    // then places the copy.
    copy->m_vertices = m_vertices;
    copy->setPolygon(m_vertices);
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

QRectF ZelXPolygonShape::getSceneRect()
{
    const double reach = pen().widthF() / 2;
    // The polygon is mapped before its box is taken, so the box fits a turned shape closely. Half
    // the pen width is added on each side.
    return mapToScene(polygon()).boundingRect().adjusted(-reach, -reach, reach, reach);
}

void ZelXPolygonShape::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

QRectF ZelXPolygonShape::boundingRect() const
{
    const double reach = hitReach();
    return polygon().boundingRect().adjusted(-reach, -reach, reach, reach);
}

/** Of what a press hits. */
QPainterPath ZelXPolygonShape::outline() const
{
    QPainterPath line;
    // A closed shape with fewer than three vertices has no area yet and cannot be hit.
    if (isClosed() && m_vertices.size() < 3)
        return line;
    line.addPolygon(m_vertices);
    if (isClosed())
        line.closeSubpath();
    return line;
}

bool ZelXPolygonShape::isFilled() const
{
    return isClosed() && m_fillColor.toQColor().alpha() != 0;
}

QPainterPath ZelXPolygonShape::shape() const
{
    const QPainterPath line = outline();
    // The stroke width is twice the reach, as the reach counts on either side of the line.
    const QPainterPath area = strokeOutline(line, 2 * hitReach());
    return isFilled() ? area.united(line) : area;
}

/** Without the shape: to unite thousands of edges takes minutes. */
bool ZelXPolygonShape::contains(const QPointF &point) const
{
    const QPainterPath line = outline();
    return isPathNear(line, point, hitReach()) || (isFilled() && line.contains(point));
}

bool ZelXPolygonShape::collidesWithPath(const QPainterPath &path, Qt::ItemSelectionMode mode) const
{
    if (mode != Qt::IntersectsItemShape)
        return QGraphicsPolygonItem::collidesWithPath(path, mode);
    if (path.isEmpty())
        return false;
    const QPainterPath line = outline();
    // A path that lies wholly within the fill does not come near the line. As it does not cross it
    // either, testing one of its points is enough.
    return isPathNear(line, path, hitReach()) || (isFilled() && line.contains(path.elementAt(0)));
}

void ZelXPolygonShape::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *)
{
    if (WindowPainting::isOver())
        return;
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(pen());
    painter->setBrush(isClosed() ? getFillColor() : QBrush());
    QPolygonF way = polygon();
    if (isCrowdedFor(*painter, way)) {
        // drawCrowded() gets a plain sequence of points, so the closing edge is added by repeating
        // the first: a triangle becomes four points.
        if (isClosed())
            way.append(way.first());
        drawCrowded(*painter, way, option->exposedRect);
    } else if (isClosed()) {
        painter->drawPolygon(way);
    } else {
        painter->drawPolyline(way);
    }
}

// Records

QPointF ZelXPolygonShape::drawOrigin() const
{
    return m_vertices.isEmpty() ? QPointF() : pos() + m_vertices.first();
}

void ZelXPolygonShape::encodeDrawFields(QDataStream &stream)
{
    ZelXLinearShape::encodeDrawFields(stream);
    stream << m_fillColor;
}

void ZelXPolygonShape::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    ZelXColor fillColour;
    ZelXLinearShape::decodeDrawFields(stream, first);
    stream >> fillColour;
    setFillColor(fillColour);
}

void ZelXPolygonShape::encodeDrawing(QDataStream &stream)
{
    // The first vertex travels as drawOrigin(), so four vertices give a count of 3. An empty shape
    // gives 0 and not -1, which would turn into a huge unsigned number.
    stream << quint32(qMax(0, m_vertices.size() - 1));
    for (int i = 1; i < m_vertices.size(); ++i)
        writePoint(stream, pos() + m_vertices[i]);
}

void ZelXPolygonShape::writeVertices(QDataStream &stream, int count) const
{
    // The count must not exceed the number of vertices.
    for (int i = 0; i < count; ++i)
        writePoint(stream, pos() + m_vertices[i]);
}

void ZelXPolygonShape::readVertices(QDataStream &stream, const TransMatrix &m, int count)
{
    QVector<ZelXTabletPoint> points;
    // Stops at the first failed read, so a count larger than the record does not keep the loop
    // going.
    for (int i = 0; i < count && stream.status() == QDataStream::Ok; ++i)
        points.append(ZelXTabletPoint(readPoint(stream, m)));
    if (stream.status() != QDataStream::Ok && !points.isEmpty())
        points.removeLast(); // cut short
    // Otherwise drawingPts() would take the old shape for one to be continued.
    m_drawFinished = false;
    m_vertices.clear();
    drawingPts(points);
    drawEnd();
}
