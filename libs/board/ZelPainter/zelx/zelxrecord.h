#pragma once

#include "zelx/zelxtypes.h"

#include <QVector>

class QDataStream;
class ZelGraphicsScene;

/** As many of the points as a record has room for: every so many, and both ends. */
template <typename Point>
QVector<Point> thinnedPoints(const QVector<Point> &points, int most)
{
    if (points.size() <= most)
        return points;
    QVector<Point> kept;
    kept.reserve(most);
    for (int i = 0; i < most; ++i)
        kept.append(points.at(int(qint64(i) * (points.size() - 1) / (most - 1))));
    return kept;
}

/** A pen and its points, as the older documents store most items. */
struct ZelXPenRecord
{
    int penWidth = 0;
    ZelXColor colour;
    /** Only those that are really there, in scene coordinates. They need not be finite. */
    QVector<QPointF> points;
    /** The record claims more points. */
    bool isCut = false;
};

/** Takes the whole record off the stream, however many points it claims. */
ZELPAINTER_EXPORT ZelXPenRecord readPenRecord(QDataStream &stream, const ZelGraphicsScene *scene);
