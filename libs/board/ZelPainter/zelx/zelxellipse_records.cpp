/*
 * Stores how an ellipse is being drawn and rebuilds one from older records, which hold a centre
 * and a second point, by replaying a drawing between two opposite corners.
 */
#include "zelx/zelxellipse.h"
#include "zelx/zelxrecord.h"

#include <QDataStream>

#include <cmath>

void ZelXEllipse::encodeDrawFields(QDataStream &stream)
{
    ZelXBoxShape::encodeDrawFields(stream);
    // An ellipse that is there already is told by its corners.
    stream << (m_drawFromCenter && !m_drawFinished);
}

void ZelXEllipse::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    // The fields of the base class come first, in the order in which encodeDrawFields writes them.
    ZelXBoxShape::decodeDrawFields(stream, first);
    stream >> m_drawFromCenter;
}

void ZelXEllipse::deserialize(QDataStream &stream)
{
    readAroundCentre(stream, [](const QPointF &offset) { return QPointF(std::abs(offset.x()), std::abs(offset.y())); });
}

void ZelXEllipse::readAroundCentre(QDataStream &stream, QPointF (*reach)(const QPointF &offset))
{
    const ZelXPenRecord record = takePenRecord(stream);
    if (record.points.size() != 2)
        return;
    const QPointF centre = record.points[0];
    const QPointF half = reach(record.points[1] - centre);
    m_scaleX = m_scaleY = 1;
    // Centre (100, 100) and second point (70, 120) give halves of 30 and 20, so the corners are
    // (70, 80) and (130, 120).
    drawPt(centre - half, false, true);
    drawingPt(centre + half);
    drawEnd();
}
