#include "ZelPainterBase/paintparam.h"

int PaintParam::getLineColorIndex() const
{
    static const QRgb palette[] = {0xFFFFFFFF, 0xFFCDD1D3, 0xFF2E3037, 0xFF000000, 0xFFF33B1F, 0xFFFF6E00, 0xFFF9BD10,
                                   0xFF98CD46, 0xFF00D7D1, 0xFF0097F0, 0xFF8B6DC2, 0xFFFF9B9E, 0x00000000};
    const QRgb colour = m_lineColor.alpha() == 0 ? 0 : m_lineColor.rgba();
    for (int i = 0; i < int(std::size(palette)); ++i) {
        if (palette[i] == colour)
            return i;
    }
    return 0;
}

QPen PaintParam::createPen(int width, const QColor &colour)
{
    return QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}
