#include "zelx/ubgeometryutils.h"
#include "zelx/zelxrecord.h"
#include "zelx/zelxsimpleline.h"

#include <QDataStream>
#include <QDebug>

void ZelXSimpleLine::encode(QDataStream &stream, int mode, int layer)
{
    m_payloadLength = 45 + quint32(m_dashPattern.size());
    ZelXShape::encode(stream, mode, layer);
    writePayload<qint32, quint32>(stream);
}

void ZelXSimpleLine::decode(QDataStream &stream, TransMatrix m)
{
    ZelXShape::decode(stream, m);
    if (m_version <= 40)
        readPayload<qint32, quint32>(stream, m);
    updateGeometry();
    updatePen();
}

void ZelXSimpleLine::encodeZip(QDataStream &stream, int mode, int layer, bool flag)
{
    m_payloadLength = 24 + quint32(m_dashPattern.size());
    ZelXShape::encodeZip(stream, mode, layer, flag);
    writePayload<quint8, quint16>(stream);
}

void ZelXSimpleLine::decodeZip(QDataStream &stream, TransMatrix m, bool flag)
{
    ZelXShape::decodeZip(stream, m, flag);
    if (m_version <= 50)
        readPayload<quint8, quint16>(stream, m);
    updateGeometry();
    updatePen();
}

template <typename Width, typename Count>
void ZelXSimpleLine::writePayload(QDataStream &stream)
{
    stream << Width(m_penWidth) << m_lineColor;
    writeDashPattern(stream);
    stream << Count(2);
    writePoint(stream, sceneEnd());
    writePoint(stream, sceneStart());
}

template <typename Width, typename Count>
void ZelXSimpleLine::readPayload(QDataStream &stream, TransMatrix m)
{
    Width penWidth;
    ZelXColor colour;
    Count count;
    stream >> penWidth >> colour;
    m_penWidth = penWidth;
    setLineColor(colour);
    readDashPattern(stream);
    stream >> count;
    const QPointF first = readPoint(stream, m);
    const QPointF second = readPoint(stream, m);
    if (!isUsableGeometry(first, second))
        return;
    drawPt(first, true, true);
    drawingPt(second);
    drawEnd();
}

void ZelXSimpleLine::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = takePenRecord(stream);
    m_scaleX = m_scaleY = 1;

    // An unusable first point becomes the origin. Without a usable second one, the line has no length there.
    QPointF first, second;
    if (record.points.size() != 2) {
        qInfo() << "ZelXSimpleLine point count is not two";
    } else {
        first = record.points[0];
        second = record.points[1];
        if (!UBGeometryUtils::isFinitePoint(first)) {
            qInfo() << "ZelXSimpleLine point is invalid point";
            first = QPointF();
        }
        if (!UBGeometryUtils::isFinitePoint(second)) {
            qInfo() << "ZelXSimpleLine point is invalid point";
            first = second = QPointF();
        }
    }
    drawPt(first, false, true);
    drawingPt(second);
    drawEnd();
}

void ZelXSimpleLine::encodeDrawStart(QDataStream &stream)
{
    writeDrawStartPrefix(stream, sceneEnd());
    stream << qint32(getPenWidth()) << m_lineColor;
    writeDashPattern(stream);
}

void ZelXSimpleLine::encodeDrawing(QDataStream &stream)
{
    // The other end: together with the start body it makes the whole line of an item that is announced when it is
    // there.
    stream << quint32(1);
    writePoint(stream, sceneStart());
}
