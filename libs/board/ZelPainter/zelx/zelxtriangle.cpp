/*
 * Gives a triangle its outline, its bounds and its two record forms. readPayload mirrors
 * writePayload field by field, while deserialize replays a pen record through the drawing calls,
 * as if the points had just been drawn. Until three points are there, unfinishedPolygon stands in
 * for the outline.
 */
#include "zelx/zelxtriangle.h"

#include "ZelPainterBase/painttypes.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>

/** Further ones in a record are no part of it. */
static const int mostVertices = 4;

ZelXTriangle::ZelXTriangle(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXPolygonShape(ShapeTriangle, scene, parent)
{}

ZelXTriangle::~ZelXTriangle() = default;

/** A sliver until the third vertex comes. */
QPolygonF ZelXTriangle::unfinishedPolygon() const
{
    const QVector<QPointF> points = getPoints();
    if (points.isEmpty() || points.size() >= 3)
        return points;
    // A single point at (10, 10) gives the outline (10, 10), (11, 11), (10, 10), so even the first
    // press has an extent to show.
    const QPointF second = points.size() == 2 ? points[1] : points[0] + QPointF(1, 1);
    return QVector<QPointF>{points[0], second, points[0]};
}

/** Qt would take the area that a press hits. */
QRectF ZelXTriangle::boundingRect() const
{
    // Half the pen lies outside the outline, and one more unit is added on each side: a width of 6
    // gives a margin of 4.
    const double margin = m_penWidth / 2.0 + 1;
    return polygon().boundingRect().adjusted(-margin, -margin, margin, margin);
}

void ZelXTriangle::writePayload(QDataStream &stream, const RecordForm &form)
{
    const int count = getPoints().size();
    writePenWidth(stream, form);
    stream << m_lineColor << m_fillColor;
    writeDashPattern(stream);
    // The count goes ahead of the vertices, because the reader needs it to know how many follow.
    writeCount(stream, form, count);
    writeVertices(stream, count);
}

void ZelXTriangle::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXColor lineColour, fillColour;
    readPenWidth(stream, form);
    stream >> lineColour >> fillColour;
    readDashPattern(stream);
    setLineColor(lineColour);
    setFillColor(fillColour);
    updatePen();
    const int count = readCount(stream, form);
    // A count of 9 reads four vertices and leaves the other five in the stream.
    readVertices(stream, m, qMin(count, mostVertices));
}

void ZelXTriangle::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = takePenRecord(stream);
    m_scaleX = m_scaleY = 1;
    updatePen();
    QVector<ZelXTabletPoint> points;
    for (const QPointF &point : record.points)
        points.append(ZelXTabletPoint(point));
    // A record without points ends here, before drawEnd, as takeFirst needs a list that isn't
    // empty.
    if (points.isEmpty())
        return;
    // The order matters: the first point opens the drawing, the rest extend it, and drawEnd closes
    // it.
    drawPt(points.takeFirst().pos(), false, true);
    drawingPts(points);
    drawEnd();
}
