#include "zelx/zelxpolygonshape.h"

#include <QDataStream>
#include <QPainter>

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
        m_vertices = sceneVertices();
        m_centreX = 0;
        m_centreY = 0;
        placeItem(this);
    }
    for (const ZelXTabletPoint &point : qAsConst(points)) {
        if (isUsablePoint(point.pos()))
            m_vertices.append(point.pos());
    }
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
    copy->m_vertices = m_vertices;
    copy->setPolygon(m_vertices);
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

QRectF ZelXPolygonShape::getSceneRect()
{
    return mapToScene(QGraphicsPolygonItem::shape()).boundingRect();
}

void ZelXPolygonShape::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

QPainterPath ZelXPolygonShape::shape() const
{
    QPainterPath line;
    line.addPolygon(m_vertices);
    if (isClosed())
        line.closeSubpath();
    const QPainterPath outline = strokeOutline(line, m_penWidth + hitMargin);
    return isClosed() && m_fillColor.toQColor().alpha() != 0 ? outline.united(line) : outline;
}

void ZelXPolygonShape::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(pen());
    if (isClosed()) {
        painter->setBrush(getFillColor());
        painter->drawPolygon(polygon());
    } else {
        painter->drawPolyline(polygon());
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
    stream << quint32(qMax(0, m_vertices.size() - 1));
    for (int i = 1; i < m_vertices.size(); ++i)
        writePoint(stream, pos() + m_vertices[i]);
}

void ZelXPolygonShape::writeVertices(QDataStream &stream, int count) const
{
    for (int i = 0; i < count; ++i)
        writePoint(stream, pos() + m_vertices[i]);
}

void ZelXPolygonShape::readVertices(QDataStream &stream, const TransMatrix &m, int count)
{
    QVector<ZelXTabletPoint> points;
    for (int i = 0; i < count && stream.status() == QDataStream::Ok; ++i)
        points.append(ZelXTabletPoint(readPoint(stream, m)));
    if (stream.status() != QDataStream::Ok && !points.isEmpty())
        points.removeLast(); // cut short
    m_drawFinished = false;
    m_vertices.clear();
    drawingPts(points);
    drawEnd();
}
