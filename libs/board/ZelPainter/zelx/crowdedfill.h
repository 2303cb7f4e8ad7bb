#pragma once

#include "zelpainterglobal.h"

#include <QPointF>
#include <QRectF>
#include <QVector>

class QPainter;

/**
 * Whether the outline passes most rows of pixels dozens of times, as a scribble all over the page does. The painter
 * would take seconds to fill it.
 */
ZELPAINTER_EXPORT bool isCrowded(const QVector<QPointF> &outline);

/**
 * Fills the outline with the painter's brush colour, as fast for a crowded one as for any other. The outline has to run
 * the same way round everywhere. The painter must paint on pixels.
 */
ZELPAINTER_EXPORT void fillCrowded(QPainter &painter, const QVector<QPointF> &outline, const QRectF &exposed);
