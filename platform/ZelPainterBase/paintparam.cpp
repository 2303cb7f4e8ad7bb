/*
 * Holds the fixed palette, finds the current pen colour's place in it, and builds the solid round
 * pen.
 */
#include "ZelPainterBase/paintparam.h"

#include <algorithm>

const QVector<QColor> &PaintParam::palette()
{
    static const QVector<QColor> colours{"#FFFFFF", "#CDD1D3", "#2E3037",      "#000000", "#F33B1F",
                                         "#FF6E00", "#F9BD10", "#98CD46",      "#00D7D1", "#0097F0",
                                         "#8B6DC2", "#FF9B9E", Qt::transparent};
    return colours;
}

int PaintParam::getLineColorIndex() const
{
    const QVector<QColor> &colours = palette();
    // Whatever its red, green and blue, a fully transparent colour is the last of the 13 entries,
    // index 12. The rgba comparison below would find transparent black alone.
    if (m_lineColor.alpha() == 0)
        return colours.size() - 1;
    const auto isPenColour = [this](const QColor &colour) { return colour.rgba() == m_lineColor.rgba(); };
    const auto found = std::find_if(colours.begin(), colours.end(), isPenColour);
    return found == colours.end() ? 0 : int(found - colours.begin());
}

QPen PaintParam::createPen(int width, const QColor &colour)
{
    return QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}
