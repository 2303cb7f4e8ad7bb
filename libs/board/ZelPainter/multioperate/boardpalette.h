#pragma once

#include <QColor>
#include <QVector>

/** The colours that the floating menu knows of items that have others than the popups offer. */
const QVector<QColor> &boardPalette();
/** The colour of a palette that stands for the given one. */
QColor nearestPaletteColor(const QColor &colour, const QVector<QColor> &palette);
