#include "zelx/zelxboxshape.h"

#include <QDataStream>

void ZelXBoxShape::encode(QDataStream &stream, int mode, int layer)
{
    m_payloadLength = 49 + quint32(m_dashPattern.size());
    ZelXShape::encode(stream, mode, layer);
    stream << qint32(m_penWidth) << m_lineColor;
    writeDashPattern(stream);
    stream << quint32(2);
    writeCorners(stream);
    stream << m_fillColor;
}

void ZelXBoxShape::decode(QDataStream &stream, TransMatrix m)
{
    ZelXShape::decode(stream, m);
    if (m_version <= 40) {
        qint32 penWidth;
        ZelXColor lineColour, fillColour;
        quint32 count;
        stream >> penWidth >> lineColour;
        m_penWidth = penWidth;
        setLineColor(lineColour);
        readDashPattern(stream);
        stream >> count;
        readCorners(stream, m);
        stream >> fillColour;
        setFillColor(fillColour);
    }
    updateGeometry();
    updatePen();
}

void ZelXBoxShape::encodeZip(QDataStream &stream, int mode, int layer, bool flag)
{
    m_payloadLength = 28 + quint32(m_dashPattern.size());
    ZelXShape::encodeZip(stream, mode, layer, flag);
    stream << quint8(m_penWidth) << m_lineColor << m_fillColor;
    writeDashPattern(stream);
    stream << quint16(2);
    writeCorners(stream);
}

void ZelXBoxShape::decodeZip(QDataStream &stream, TransMatrix m, bool flag)
{
    ZelXShape::decodeZip(stream, m, flag);
    if (m_version <= 50) {
        quint8 penWidth;
        ZelXColor lineColour, fillColour;
        quint16 count;
        stream >> penWidth >> lineColour >> fillColour;
        m_penWidth = penWidth;
        setLineColor(lineColour);
        setFillColor(fillColour);
        readDashPattern(stream);
        stream >> count;
        readCorners(stream, m);
    }
    updateGeometry();
    updatePen();
}

void ZelXBoxShape::writeCorners(QDataStream &stream)
{
    writePoint(stream, sceneBox().topLeft());
    writePoint(stream, sceneBox().bottomRight());
}

void ZelXBoxShape::readCorners(QDataStream &stream, TransMatrix m)
{
    const QPointF first = readPoint(stream, m);
    const QPointF second = readPoint(stream, m);
    if (!isUsableGeometry(first, second))
        return;
    setBox(first, second, m_scaleX, m_scaleY);
    m_drawFinished = true;
}

void ZelXBoxShape::encodeDrawStart(QDataStream &stream)
{
    writeDrawStartPrefix(stream, sceneBox().topLeft());
    stream << qint32(getPenWidth()) << m_lineColor;
    writeDashPattern(stream);
    stream << m_fillColor;
}

void ZelXBoxShape::encodeDrawing(QDataStream &stream)
{
    stream << quint32(1);
    writePoint(stream, sceneBox().bottomRight());
}
