#include "zelx/zelxstrokebase.h"

#include "zelgraphicsscene.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>
#include <QDebug>

#include <algorithm>
#include <iterator>

namespace {

/** The count has 16 bits in compact records, and readers of the others take no more either. */
constexpr int mostRecordPoints = 65535;
constexpr int newestFullVersion = 40;
constexpr int newestCompactVersion = 50;

void writePoints(QDataStream &stream, const QVector<QPointF> &points, int first = 0)
{
    // The stream's precision decides whether a coordinate takes four or eight bytes.
    for (int i = first; i < points.size(); ++i)
        stream << double(points.at(i).x()) << double(points.at(i).y());
}

} // namespace

/** The points where they are now, as shares of the scene. Longer strokes give every so many points, and both ends. */
QVector<QPointF> ZelXStrokeBase::recordPoints() const
{
    const QVector<QPointF> &points = getPoints();
    const QPointF moved = QGraphicsItemGroup::pos() - m_centreOffset;
    const int count = qMin(points.size(), mostRecordPoints);
    QVector<QPointF> shares;
    shares.reserve(count);
    for (int i = 0; i < count; ++i) {
        const qint64 source = count == points.size() ? i : qint64(i) * (points.size() - 1) / (count - 1);
        const QPointF point = points.at(int(source)) + moved;
        shares.append(QPointF(m_scene->normalizeX(point.x()), m_scene->normalizeY(point.y())));
    }
    return shares;
}

void ZelXStrokeBase::writeInk(QDataStream &stream)
{
    stream << getLineXColor();
    writeDashPattern(stream);
}

void ZelXStrokeBase::readInk(QDataStream &stream)
{
    ZelXColor colour;
    stream >> colour;
    setLineColor(colour);
    readDashPattern(stream);
}

void ZelXStrokeBase::encode(QDataStream &stream, int mode, int layer)
{
    const QVector<QPointF> points = recordPoints();
    m_payloadLength = quint32(m_dashPattern.size() + 16 * points.size() + 13);
    ZelXLinearShape::encode(stream, mode, layer);
    stream << qint32(m_penWidth);
    writeInk(stream);
    stream << qint32(points.size());
    writePoints(stream, points);
}

void ZelXStrokeBase::decode(QDataStream &stream, TransMatrix m)
{
    m_centreX = m_centreY = 0;
    ZelXLinearShape::decode(stream, m);
    if (m_version > newestFullVersion)
        return;
    qint32 penWidth = 0;
    stream >> penWidth;
    m_penWidth = penWidth;
    readInk(stream);
    qint32 count = 0;
    stream >> count;
    readPoints(stream, count, m);
}

void ZelXStrokeBase::encodeZip(QDataStream &stream, int mode, int layer, bool flag)
{
    const QVector<QPointF> points = recordPoints();
    m_payloadLength = quint32(m_dashPattern.size() + 8 * points.size() + 8);
    ZelXLinearShape::encodeZip(stream, mode, layer, flag);
    stream << quint8(m_penWidth);
    writeInk(stream);
    stream << quint16(points.size());
    writePoints(stream, points);
}

void ZelXStrokeBase::decodeZip(QDataStream &stream, TransMatrix m, bool flag)
{
    m_centreX = m_centreY = 0;
    ZelXLinearShape::decodeZip(stream, m, flag);
    if (m_version > newestCompactVersion)
        return;
    quint8 penWidth = 0;
    stream >> penWidth;
    m_penWidth = penWidth;
    readInk(stream);
    quint16 count = 0;
    stream >> count;
    readPoints(stream, count, m);
}

/** Draws the recorded points anew. A record that ends early gives the points that are there. */
void ZelXStrokeBase::readPoints(QDataStream &stream, int count, const TransMatrix &m)
{
    if (count < 0 || count > mostRecordPoints) {
        warnOfRecord("claims an impossible number of points");
        return;
    }
    QVector<QPointF> points;
    points.reserve(count);
    while (stream.status() == QDataStream::Ok && points.size() < count) {
        const QPointF point = readPoint(stream, m);
        if (stream.status() == QDataStream::Ok)
            points.append(point);
    }
    if (stream.status() != QDataStream::Ok)
        warnOfRecord("ends early");
    replay(points);
}

void ZelXStrokeBase::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = readPenRecord(stream, m_scene);
    m_penWidth = record.penWidth;
    setLineColor(record.colour);
    setDashPattern({});
    m_scaleX = m_scaleY = 1.0;
    if (record.isCut)
        warnOfRecord("claims more points than it holds");

    QVector<QPointF> points;
    points.reserve(record.points.size());
    std::copy_if(record.points.begin(), record.points.end(), std::back_inserter(points), isValidPoint);
    replay(points);
}

void ZelXStrokeBase::warnOfRecord(const char *fault)
{
    qWarning().noquote() << "stroke record" << fault << ", type:" << m_type << ", item:" << getItemId().toString();
}

/** Draws a whole stroke at once: the same curve as point by point, without showing each step. */
void ZelXStrokeBase::replay(const QVector<QPointF> &points)
{
    if (points.isEmpty())
        return;
    drawPt(points.first(), true, false);
    QVector<ZelXTabletPoint> others;
    others.reserve(points.size() - 1);
    for (int i = 1; i < points.size(); ++i)
        others.append(ZelXTabletPoint(points.at(i)));
    drawingPts(others);
    drawEnd();
    updateGeometry();
}

void ZelXStrokeBase::encodeDrawStart(QDataStream &stream)
{
    const QVector<QPointF> &points = getPoints();
    writeDrawStartPrefix(stream,
                         points.isEmpty() ? QPointF() : points.first() + QGraphicsItemGroup::pos() - m_centreOffset);
    stream << qint32(getPenWidth());
    writeInk(stream);
}

void ZelXStrokeBase::encodeDrawing(QDataStream &stream)
{
    const QVector<QPointF> points = recordPoints();
    stream << quint32(qMax(points.size() - 1, 0));
    writePoints(stream, points, 1);
}
