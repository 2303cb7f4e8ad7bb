/*
 * Writes a box into a data stream and reads it back, as a whole record or as the fields of a draw
 * command. The readers take the fields in the order in which the writers put them, so both sides
 * have to change together.
 */
#include "zelx/zelxboxshape.h"

#include <QDataStream>

void ZelXBoxShape::writePayload(QDataStream &stream, const RecordForm &form)
{
    writePenWidth(stream, form);
    stream << m_lineColor;
    // The compact form has the fill right after the line colour, the full form after the corners.
    if (form.compact)
        stream << m_fillColor;
    writeDashPattern(stream);
    writeCount(stream, form, 2);
    writeCorners(stream);
    if (!form.compact)
        stream << m_fillColor;
}

void ZelXBoxShape::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXColor lineColour, fillColour;
    readPenWidth(stream, form);
    stream >> lineColour;
    if (form.compact)
        stream >> fillColour;
    readDashPattern(stream);
    readCount(stream, form);
    readCorners(stream, m);
    if (!form.compact)
        stream >> fillColour;
    setLineColor(lineColour);
    setFillColor(fillColour);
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
    // Both points are already taken from the stream, so unusable corners leave the box alone and
    // the fields behind them can still be read.
    if (!isUsableGeometry(first, second))
        return;
    setBox(first, second, m_scaleX, m_scaleY);
    m_drawFinished = true;
}

void ZelXBoxShape::encodeDrawFields(QDataStream &stream)
{
    ZelXLinearShape::encodeDrawFields(stream);
    stream << m_fillColor;
}

void ZelXBoxShape::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    ZelXColor fillColour;
    ZelXLinearShape::decodeDrawFields(stream, first);
    stream >> fillColour;
    setFillColor(fillColour);
}

void ZelXBoxShape::encodeDrawing(QDataStream &stream)
{
    stream << quint32(1);
    writePoint(stream, sceneBox().bottomRight());
}
