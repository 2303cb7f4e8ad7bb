#pragma once

#include "zelx/zelxshape.h"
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

/**
 * Many coordinates at once, at the stream's precision: the stream itself takes each of them apart, which makes up half
 * of the time for a stroke.
 */
ZELPAINTER_EXPORT void writeNumbers(QDataStream &stream, const QVector<double> &numbers);
/** As many as are there. The stream ends badly if these are fewer. */
ZELPAINTER_EXPORT QVector<double> readNumbers(QDataStream &stream, int count);

/** Of the shares that records carry. */
QPointF placedPoint(double x, double y, const ZelXShape::TransMatrix &m, const ZelGraphicsScene &scene);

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
