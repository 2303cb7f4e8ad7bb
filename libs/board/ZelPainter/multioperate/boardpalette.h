#pragma once

#include <QColor>

/** The colour of the board's palette that stands for the given one. The floating menu has an icon for each. */
QColor nearestPaletteColor(const QColor &colour);
