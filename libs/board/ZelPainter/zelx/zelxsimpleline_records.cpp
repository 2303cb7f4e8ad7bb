#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxrecord.h"
#include "zelx/zelxsimpleline.h"

#include <QDataStream>
#include <QDebug>

void ZelXSimpleLine::writePayload(QDataStream &stream, const RecordForm &form)
{
    writePenWidth(stream, form);
    stream << m_lineColor;
    writeDashPattern(stream);
    writeCount(stream, form, 2);
    writePoint(stream, sceneEnd());
    writePoint(stream, sceneStart());
}

void ZelXSimpleLine::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXColor colour;
    readPenWidth(stream, form);
    stream >> colour;
    setLineColor(colour);
    readDashPattern(stream);
    updatePen();
    readCount(stream, form);
    const QPointF end = readPoint(stream, m);
    const QPointF start = readPoint(stream, m);
    if (isUsableGeometry(end, start))
        takeEnds(end, start);
}

void ZelXSimpleLine::deserialize(QDataStream &stream)
{
    const ZelXPenRecord record = takePenRecord(stream);
    m_scaleX = m_scaleY = 1;

    // An unusable first point becomes the origin. Without a usable second one, the line has no length there.
    QPointF first, second;
    if (record.points.size() != 2) {
        qCInfo(logBoard) << "ZelXSimpleLine point count is not two";
    } else {
        first = record.points[0];
        second = record.points[1];
        if (!UBGeometryUtils::isFinitePoint(first)) {
            qCInfo(logBoard) << "ZelXSimpleLine point is invalid point";
            first = QPointF();
        }
        if (!UBGeometryUtils::isFinitePoint(second)) {
            qCInfo(logBoard) << "ZelXSimpleLine point is invalid point";
            first = second = QPointF();
        }
    }
    drawPt(first, false, true);
    drawingPt(second);
    drawEnd();
}

void ZelXSimpleLine::encodeDrawing(QDataStream &stream)
{
    // The other end: together with the start body it makes the whole line of an item that is announced when it is
    // there.
    stream << quint32(1);
    writePoint(stream, sceneEnd());
}
