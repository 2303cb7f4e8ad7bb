#pragma once

#include "shapekit/sktypes.h"

/** The axes of a turned shape, unit vectors in pixels. */
struct SKFrame
{
    SKPoint u = SKPoint(1, 0);
    SKPoint v = SKPoint(0, 1);
};

/**
 * After one corner of a trapezoid was dragged, these move the others: top (p0 p1) and bottom (p3 p2) stay parallel to
 * u. A corner dragged past its neighbour meets it, so the sides never cross. All points are absolute pixels; offsets
 * are compared in whole pixels, and the comparisons are not symmetric.
 */
void applyTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame);
void applyRightTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame);
void applyIsoscelesTrapezoidRule(SKPoints &p, int dragged, const SKFrame &frame);
