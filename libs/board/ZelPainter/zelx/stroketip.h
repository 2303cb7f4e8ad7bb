#pragma once

#include "zelx/inkoutline.h"

#include <QPainterPath>
#include <QVector>

/**
 * The filled outline of a tapered tail. It starts at the end of the drawn curve with the pen's width and falls to
 * width * ratio at the last pen point. Empty when the tail has no length.
 */
QPainterPath makeBezierTipPath(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                               double ratio);
/** The same along straight lines. The stretch between the last two tip points belongs to no piece. */
QPainterPath makeLineTipPath(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                             double ratio);

/** The pieces of the same tails. */
QVector<InkPiece> makeBezierTip(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                                double ratio);
QVector<InkPiece> makeLineTip(const QPointF &start, const QVector<QPointF> &tipPoints, const QPointF &end, int width,
                              double ratio);

/**
 * The outline of a stroke of changing width. Sharp turns are outlined apart, so that they leave no hole. It begins
 * round, or straight across the direction in which another part of the stroke has ended there.
 */
QPainterPath makeWidthRunPath(const QVector<QPair<QPointF, qreal>> &run, const QPointF &before = QPointF());

/** n + 1 points at equal distances along a straight line; none for n below 2. */
QVector<QPointF> sampleSegment(const QPointF &a, const QPointF &b, int n);
/** The same along two straight lines. */
QVector<QPointF> samplePolyline(const QPointF &a, const QPointF &b, const QPointF &c, int n);

/** The rectangle around the points, one unit larger to the right and below. */
QRectF pointsUpdateRect(const QVector<QPointF> &points);
