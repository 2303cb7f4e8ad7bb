/*
 * Converts points between scene coordinates and bytes that hold a count and then x and y of each
 * point, scaled by the scene. Writer and reader must use the same compact flag, as nothing in the
 * data tells the forms apart. Points that are read get checked before the caller sees them.
 */
#include "zelx/geometrydata.h"

#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"

#include <QDataStream>

static const quint32 mostPoints = 255;

/** Leaves the stream behind the count. */
static quint32 readCount(QDataStream &stream, bool compact)
{
    quint32 count = 0;
    if (compact) {
        // Stays set for the points that follow: each coordinate then takes 4 bytes instead of 8.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        quint16 shortCount;
        stream >> shortCount;
        count = shortCount;
    } else {
        stream >> count;
    }
    return count;
}

static QPointF readPoint(const ZelGraphicsScene *scene, QDataStream &stream)
{
    double x, y;
    stream >> x >> y;
    return QPointF(scene->recoveryX(x), scene->recoveryY(y));
}

QByteArray GeometryData::write(const ZelGraphicsScene *scene, QPointF p1, QPointF p2, bool compact)
{
    return write(scene, {p1, p2}, compact);
}

QByteArray GeometryData::write(const ZelGraphicsScene *scene, const QVector<QPointF> &points, bool compact)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    if (compact) {
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream << quint16(points.size());
    } else {
        stream << quint32(points.size());
    }
    for (const QPointF &point : points)
        stream << scene->normalizeX(point.x()) << scene->normalizeY(point.y());
    return data;
}

bool GeometryData::read(const ZelGraphicsScene *scene, const QByteArray &data, bool compact, QPointF &p1, QPointF &p2)
{
    QDataStream stream(data);
    // The count is only skipped; two points are read whatever it says.
    readCount(stream, compact);
    const QPointF first = readPoint(scene, stream);
    const QPointF second = readPoint(scene, stream);
    // One test after both reads is enough, as the stream keeps its first error.
    if (stream.status() != QDataStream::Ok || !UBGeometryUtils::isBoardPoint(first) ||
        !UBGeometryUtils::isBoardPoint(second))
        return false;
    p1 = first;
    p2 = second;
    return true;
}

QVector<QPointF> GeometryData::read(const ZelGraphicsScene *scene, const QByteArray &data, bool compact)
{
    QDataStream stream(data);
    const quint32 count = readCount(stream, compact);
    // Tested before the loop, so that a huge count costs no work.
    if (count > mostPoints)
        return {};
    QVector<QPointF> points;
    for (quint32 i = 0; i < count; ++i) {
        points.append(readPoint(scene, stream));
        if (stream.status() != QDataStream::Ok || !UBGeometryUtils::isBoardPoint(points.last()))
            return {};
    }
    return points;
}
