#pragma once

#include <QColor>
#include <QVector>

/** The colours that the floating menu knows of items that have others than the popups offer. */
const QVector<QColor> &boardPalette();
/** The one of them that stands for the given colour. */
QColor nearestPaletteColor(const QColor &colour);
