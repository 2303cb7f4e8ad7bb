#pragma once

#include "shapekit/skbaseshape.h"

struct SKFrame;

/** The eight kinds of quadrangle. Corners go clockwise from the top left in the layout of a new shape. */
class SKShapeQuardangle : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &corners, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
    void adjust(double x, double y, double width, double height, SKPoints &corners, int handle, double presentAngle,
                float newAngle, const std::vector<SKBuffer> *memberIds) override;

private:
    bool hasCorners(const SKPoints &corners) const;
    void applyRule(SKPoints &pixels, int dragged, const SKFrame &frame) const;
    /** About which the shape turns. */
    SKPoint pivot(const SKPoints &pixels) const;
};
