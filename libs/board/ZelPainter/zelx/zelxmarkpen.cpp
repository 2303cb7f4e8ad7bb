#include "zelx/zelxmarkpen.h"

/** Dark enough to be seen, light enough to read through. */
static constexpr double inkOpacity = 0.35;
/** Covers every board. Records of other boards may claim more. */
static constexpr int widestPen = 100000;

ZelXMarkPen::ZelXMarkPen(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXStrokeBase(15, scene, parent)
{
    m_penWidth *= 2;
    setSmoothEnabled(false);
    setAccelerateEnabled(false);
}

int ZelXMarkPen::drawnWidth() const
{
    return 2 * qBound(0, getPenWidth(), widestPen);
}

QColor ZelXMarkPen::drawnColor() const
{
    QColor colour = getLineColor();
    colour.setAlphaF(inkOpacity);
    return colour;
}
