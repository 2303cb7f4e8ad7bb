#pragma once

#include "zelx/ubgeometryutils.h"

/**
 * Works out the outline of a pressure stroke from its points: while the pen moves a smoothed piece every few units with
 * a tail from the last piece to the pen, at the end all pieces anew from a simplified curve. Pieces overlap.
 */
class ZelXPressureLineStroke
{
public:
    using WidthPoint = UBGeometryUtils::WidthPoint;

    explicit ZelXPressureLineStroke(const WidthPoint &start);

    /** True when the pen has travelled far enough for another piece. The tail is another one in any case. */
    bool addPoint(const WidthPoint &point);
    QPolygonF newestPiece() const;
    QPolygonF tail() const;
    /** A straight piece from the newest point, which adds nothing to the stroke. */
    QPolygonF straightSegment(const WidthPoint &end) const;
    /** The final pieces. No point can follow. */
    QList<QPolygonF> finishStroke();

private:
    QVector<WidthPoint> smoothPoints(const WidthPoint &point);
    void simplifyCurve();

    double m_length = 0;
    WidthPoint m_segmentStart;
    WidthPoint m_latest;
    QVector<WidthPoint> m_controlPoints;
    QVector<WidthPoint> m_newestSamples;
    QVector<WidthPoint> m_curve;
};
