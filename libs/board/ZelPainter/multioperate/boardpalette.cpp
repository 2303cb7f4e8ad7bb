/*
 * Holds the fixed colours of the menu and maps any other colour to the closest one, by the summed
 * differences of red, green and blue.
 */
#include "boardpalette.h"

#include <algorithm>
#include <cstdlib>

const QVector<QColor> &boardPalette()
{
    static const QVector<QColor> palette{"#FFFFFF", "#9B9B9B", "#2E3037",      Qt::black, "#FF0000",
                                         "#FF6E00", "#FFD400", "#98CD46",      "#00D7D1", "#0097F0",
                                         "#8B6DC2", "#FF9B9E", Qt::transparent};
    return palette;
}

QColor nearestPaletteColor(const QColor &colour, const QVector<QColor> &palette)
{
    if (palette.contains(colour))
        return colour;
    const auto distance = [&colour](const QColor &other) {
        return std::abs(colour.red() - other.red()) + std::abs(colour.green() - other.green()) +
               std::abs(colour.blue() - other.blue());
    };
    // The palette must not be empty. #F00505 is 15 + 5 + 5 = 25 away from #FF0000. Alpha does not
    // count, and the first of equals wins.
    return *std::min_element(palette.begin(), palette.end(),
                             [&](const QColor &a, const QColor &b) { return distance(a) < distance(b); });
}
