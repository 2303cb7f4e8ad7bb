#pragma once

#include "zelx/ubgeometryutils.h"

#include <memory>
#include <vector>

class ZelXPressureLine;
class ZelxPressureLineItem;

/**
 * Makes the outline of a pressure stroke while the pen moves: a smoothed piece every few units, and a tail from the
 * last piece to the pen. At the end it makes all pieces anew from a simplified curve. Belongs to its line.
 */
class ZelXPressureLineStroke
{
public:
    using WidthPoint = UBGeometryUtils::WidthPoint;

    ZelXPressureLineStroke(ZelXPressureLine *owner, const WidthPoint &start);
    ~ZelXPressureLineStroke();

    void addPoint(const WidthPoint &point);
    /** Shows a straight piece from the newest point. The next point takes it away again. */
    void drawStraightSegment(const WidthPoint &end);
    /** The final pieces, in the coordinates of the points. */
    QList<QPolygonF> finishStroke();

private:
    using Piece = std::unique_ptr<ZelxPressureLineItem>;

    Piece showSegment(const WidthPoint &from, const WidthPoint &to) const;
    QList<WidthPoint> smoothPoints(const WidthPoint &point);
    void simplifyCurve();

    ZelXPressureLine *m_owner;
    double m_length = 0;
    WidthPoint m_segmentStart;
    WidthPoint m_latest;
    QList<WidthPoint> m_controlPoints;
    QList<WidthPoint> m_curve;
    std::vector<Piece> m_pieces;
    Piece m_tail;
    Piece m_straight;
};
