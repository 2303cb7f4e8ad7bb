#pragma once

#include "zelpainterglobal.h"

#include <QPolygonF>
#include <QRectF>
#include <QVector>

class QPainter;

/**
 * Whether the areas pass most rows of pixels dozens of times, as a scribble all over the page does. The painter would
 * take seconds to fill them.
 */
ZELPAINTER_EXPORT bool isCrowded(const QVector<QPolygonF> &areas);

/**
 * Paints the areas with the painter's brush colour, as fast for crowded ones as for any others. Each of them has to run
 * the same way round everywhere. They lie over each other, but a see-through colour is even. The painter must paint on
 * pixels.
 */
ZELPAINTER_EXPORT void fillCrowded(QPainter &painter, const QVector<QPolygonF> &areas, const QRectF &exposed);
