/*
 * Declares one class for both kinds, which its methods tell apart by type.
 */
#pragma once

#include "shapekit/skbaseshape.h"

/** The catalogue's line and arrow. Turning an arrow sends nothing. */
class SKShapeLine : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &corners, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
    /* Both angles are in degrees; the corners passed in must already be turned by presentAngle. */
    void adjust(double x, double y, double width, double height, SKPoints &corners, int handle, double presentAngle,
                float newAngle, const std::vector<SKBuffer> *memberIds) override;
};
