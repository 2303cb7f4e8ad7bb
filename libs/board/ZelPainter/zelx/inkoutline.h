#pragma once

#include "zelpainterglobal.h"

#include <QPointF>
#include <QPolygonF>
#include <QRectF>
#include <QVector2D>
#include <QVector>

/** One quadratic piece of a stroke. A straight piece has its control point at its start. */
struct CurveSegment
{
    QPointF start;
    QPointF control;
    QPointF end;
};

/** The same as a pen draws it whose width changes evenly. */
struct InkPiece
{
    CurveSegment way;
    double startWidth;
    double endWidth;
};

Q_DECLARE_TYPEINFO(CurveSegment, Q_MOVABLE_TYPE);
Q_DECLARE_TYPEINFO(InkPiece, Q_MOVABLE_TYPE);

/**
 * The outline of what a round pen covers that follows the pieces, which join each other. It goes along one side and
 * back along the other and is to be filled with Qt::WindingFill: nowhere does it run backwards, which would leave a
 * hole. It is as exact as the tolerance, and small enough to be kept.
 */
ZELPAINTER_EXPORT QVector<QVector2D> inkOutline(const QVector<InkPiece> &pieces, double tolerance);

/** The rectangle around the same area. */
ZELPAINTER_EXPORT QRectF inkRect(const QVector<InkPiece> &pieces);
