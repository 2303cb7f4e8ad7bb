#include "zelx/zelxpolyline.h"

#include "ZelPainterBase/painttypes.h"

#include <QDataStream>
#include <QPainter>

ZelXPolyline::ZelXPolyline(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPolygonItem(parent)
{
    m_type = ShapePolygon;
    initPenDrawnItem(this);
}

ZelXPolyline::~ZelXPolyline() = default;

void ZelXPolyline::setVisibleFlag(bool on)
{
    m_visibleFlag = on;
    update();
}

void ZelXPolyline::drawPt(QPointF point, bool, bool)
{
    m_drawFinished = false;
    m_vertices.clear();
    m_anchorPoint = point;
    m_centreX = 0;
    m_centreY = 0;
    placeItem(this);
    drawingPt(point);
}

void ZelXPolyline::drawingPt(QPointF point)
{
    drawingPts({ZelXTabletPoint(point)});
}

void ZelXPolyline::drawingPts(QVector<ZelXTabletPoint> points)
{
    for (const ZelXTabletPoint &point : qAsConst(points)) {
        if (isUsablePoint(point.pos()))
            m_vertices.append(point.pos());
    }
    setPolygon(m_vertices);
}

void ZelXPolyline::drawEnd()
{
    if (m_vertices.isEmpty())
        return;
    m_drawFinished = true;
    const QRectF box = QPolygonF(m_vertices).boundingRect();
    m_originX = box.left();
    m_originY = box.top();
    m_width = box.width();
    m_height = box.height();
    m_centreX = box.center().x();
    m_centreY = box.center().y();
    for (QPointF &vertex : m_vertices)
        vertex -= box.center();
    setPolygon(m_vertices);
    updateGeometry();
}

void ZelXPolyline::updateGeometry()
{
    placeItem(this);
}

void ZelXPolyline::updatePen()
{
    setPen(getPen());
    update();
}

ZelXShape *ZelXPolyline::clone()
{
    auto *copy = static_cast<ZelXPolyline *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->m_vertices = m_vertices;
    copy->m_visibleFlag = m_visibleFlag;
    copy->setPolygon(m_vertices);
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

QRectF ZelXPolyline::getSceneRect()
{
    return mapToScene(QGraphicsPolygonItem::shape()).boundingRect();
}

bool ZelXPolyline::canResize()
{
    return false;
}

void ZelXPolyline::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

/** With a fill, the last point is joined to the first one. */
bool ZelXPolyline::isClosed() const
{
    return m_fillColor.toQColor().alpha() != 0 && m_vertices.size() >= 3;
}

QPainterPath ZelXPolyline::shape() const
{
    QPainterPath line;
    line.addPolygon(m_vertices);
    if (!isClosed())
        return strokeOutline(line, m_penWidth + hitMargin);
    line.closeSubpath();
    return strokeOutline(line, m_penWidth + hitMargin).united(line);
}

void ZelXPolyline::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    if (!m_visibleFlag)
        return;
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(pen());
    if (isClosed()) {
        painter->setBrush(getFillColor());
        painter->drawPolygon(m_vertices);
    } else {
        painter->drawPolyline(m_vertices);
    }
}

// Records

QPointF ZelXPolyline::drawOrigin() const
{
    return m_vertices.isEmpty() ? QPointF() : pos() + m_vertices.first();
}

void ZelXPolyline::encodeDrawFields(QDataStream &stream)
{
    ZelXLinearShape::encodeDrawFields(stream);
    stream << m_fillColor << m_visibleFlag;
}

void ZelXPolyline::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    ZelXColor fillColour;
    ZelXLinearShape::decodeDrawFields(stream, first);
    stream >> fillColour >> m_visibleFlag;
    setFillColor(fillColour);
}

void ZelXPolyline::encodeDrawing(QDataStream &stream)
{
    stream << quint32(qMax(0, m_vertices.size() - 1));
    for (int i = 1; i < m_vertices.size(); ++i)
        writePoint(stream, pos() + m_vertices[i]);
}

void ZelXPolyline::writePayload(QDataStream &stream, const RecordForm &)
{
    const int count = qMin(m_vertices.size(), int(std::numeric_limits<qint16>::max()));
    stream << quint8(m_penWidth) << m_lineColor << m_fillColor;
    writeDashPattern(stream);
    stream << qint16(count);
    for (int i = 0; i < count; ++i)
        writePoint(stream, pos() + m_vertices[i]);
    stream << m_visibleFlag;
}

void ZelXPolyline::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &)
{
    quint8 penWidth = 0;
    ZelXColor lineColour, fillColour;
    qint16 count = 0;
    stream >> penWidth >> lineColour >> fillColour;
    readDashPattern(stream);
    stream >> count;
    QVector<ZelXTabletPoint> points;
    for (int i = 0; i < count && stream.status() == QDataStream::Ok; ++i)
        points.append(ZelXTabletPoint(readPoint(stream, m)));
    if (stream.status() != QDataStream::Ok && !points.isEmpty())
        points.removeLast(); // cut short
    stream >> m_visibleFlag;

    setPenWidth(penWidth);
    setLineColor(lineColour);
    setFillColor(fillColour);
    m_drawFinished = false;
    m_vertices.clear();
    drawingPts(points);
    drawEnd();
}
