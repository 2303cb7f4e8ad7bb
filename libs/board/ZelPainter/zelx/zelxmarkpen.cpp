#include "zelx/zelxmarkpen.h"

/** Dark enough to be seen, light enough to read through. */
static constexpr double inkOpacity = 0.35;

ZelXMarkPen::ZelXMarkPen(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXStrokeBase(15, scene, parent)
{
    m_penWidth *= 2;
    setSmoothEnabled(false);
}

QColor ZelXMarkPen::drawnColor() const
{
    QColor colour = getLineColor();
    colour.setAlphaF(inkOpacity);
    return colour;
}
