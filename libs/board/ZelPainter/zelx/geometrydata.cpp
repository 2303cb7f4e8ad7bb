#include "zelx/geometrydata.h"

#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"

#include <QDataStream>

QByteArray GeometryData::write(const ZelGraphicsScene *scene, QPointF p1, QPointF p2, bool compact)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    if (compact) {
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream << quint16(2);
    } else {
        stream << quint32(2);
    }
    stream << scene->normalizeX(p1.x()) << scene->normalizeY(p1.y()) << scene->normalizeX(p2.x())
           << scene->normalizeY(p2.y());
    return data;
}

bool GeometryData::read(const ZelGraphicsScene *scene, const QByteArray &data, bool compact, QPointF &p1, QPointF &p2)
{
    QDataStream stream(data);
    if (compact) {
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        quint16 count;
        stream >> count;
    } else {
        quint32 count;
        stream >> count;
    }
    double x1, y1, x2, y2;
    stream >> x1 >> y1 >> x2 >> y2;
    const QPointF first(scene->recoveryX(x1), scene->recoveryY(y1));
    const QPointF second(scene->recoveryX(x2), scene->recoveryY(y2));
    if (stream.status() != QDataStream::Ok || !UBGeometryUtils::isBoardPoint(first) ||
        !UBGeometryUtils::isBoardPoint(second))
        return false;
    p1 = first;
    p2 = second;
    return true;
}
