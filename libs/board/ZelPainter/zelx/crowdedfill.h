#pragma once

#include "zelpainterglobal.h"

#include <QPolygonF>
#include <QRectF>
#include <QVector>

class QPainter;

/** Whether the painter would take long to fill the areas, or to draw lines along them. */
ZELPAINTER_EXPORT bool isCrowded(const QVector<QPolygonF> &areas);

/**
 * Paints the areas with the painter's brush colour, as fast for crowded ones as for any others. Each of them has to run
 * the same way round everywhere. They lie over each other, but a see-through colour is even. The painter must paint on
 * pixels.
 */
ZELPAINTER_EXPORT void fillCrowded(QPainter &painter, const QVector<QPolygonF> &areas, const QRectF &exposed);

/** Whether drawCrowded should draw a line in place of the painter. */
ZELPAINTER_EXPORT bool isCrowdedFor(const QPainter &painter, const QPolygonF &way);
/**
 * Draws straight lines from corner to corner with the painter's pen, whose joints are round, and fills them with its
 * brush if it has one. Looks the same as what the painter draws, and is as fast for crowded ones, with any number of
 * dashes. The painter must paint on pixels.
 */
ZELPAINTER_EXPORT void drawCrowded(QPainter &painter, const QPolygonF &way, const QRectF &exposed);
