/*
 * Makes an open line of the shared polygon shape, or a closed one as soon as it has a visible fill
 * and three points. It adds a flag that only painting obeys, and fixes the order of the record's
 * fields, which the write and read methods must keep alike.
 */
#include "zelx/zelxpolyline.h"

#include "ZelPainterBase/painttypes.h"

#include <QDataStream>

#include <limits>

ZelXPolyline::ZelXPolyline(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXPolygonShape(ShapePolygon, scene, parent)
{}

ZelXPolyline::~ZelXPolyline() = default;

void ZelXPolyline::setVisibleFlag(bool on)
{
    m_visibleFlag = on;
    update();
}

ZelXShape *ZelXPolyline::clone()
{
    auto *copy = static_cast<ZelXPolyline *>(ZelXPolygonShape::clone());
    if (copy)
        copy->m_visibleFlag = m_visibleFlag;
    return copy;
}

bool ZelXPolyline::canResize()
{
    return false;
}

bool ZelXPolyline::isClosed() const
{
    // Two points with a fill remain an open line, which outline() still lets a press hit.
    return m_fillColor.toQColor().alpha() != 0 && getPoints().size() >= 3;
}

void ZelXPolyline::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget)
{
    if (m_visibleFlag)
        ZelXPolygonShape::paint(painter, option, widget);
}

void ZelXPolyline::encodeDrawFields(QDataStream &stream)
{
    ZelXPolygonShape::encodeDrawFields(stream);
    stream << m_visibleFlag;
}

void ZelXPolyline::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    ZelXPolygonShape::decodeDrawFields(stream, first);
    stream >> m_visibleFlag;
}

void ZelXPolyline::writePayload(QDataStream &stream, const RecordForm &)
{
    // The count is written with 16 bits and a sign: of 40000 points the first 32767 are kept.
    const int count = qMin(getPoints().size(), int(std::numeric_limits<qint16>::max()));
    stream << quint8(m_penWidth) << m_lineColor << m_fillColor;
    writeDashPattern(stream);
    stream << qint16(count);
    writeVertices(stream, count);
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
    // Pen and fill are set before readVertices() draws and ends the shape with them.
    setPenWidth(penWidth);
    setLineColor(lineColour);
    setFillColor(fillColour);
    readVertices(stream, m, count);
    stream >> m_visibleFlag;
}
