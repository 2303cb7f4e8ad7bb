#pragma once

#include "shapekit/skbaseshape.h"

/**
 * The five kinds of triangle. The corner list has the three vertices and, as a fourth entry, the middle of their box,
 * about which the shape turns.
 */
class SKShapeTriangle : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &corners, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
    void adjust(double x, double y, double width, double height, SKPoints &corners, int handle, double presentAngle,
                float newAngle, const std::vector<SKBuffer> *memberIds) override;

private:
    void applyRule(SKPoints &pixels, int dragged) const;
};
