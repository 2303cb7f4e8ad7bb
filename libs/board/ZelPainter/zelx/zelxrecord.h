#pragma once

#include "zelx/zelxtypes.h"

#include <QVector>

class QDataStream;
class ZelGraphicsScene;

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
