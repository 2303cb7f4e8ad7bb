#pragma once

#include "shapekit/skbaseshape.h"

/** A circle. Control points: centre, top left of its box, handle to the right of the centre. Turning sends nothing. */
class SKShapeCircular : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &points, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
};

/** A part of a circle. Control points: first end of the arc, centre, second end. Turning sends nothing. */
class SKShapePartialCircle : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &points, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
};

/**
 * An ellipse. Control points: centre, handle of the vertical and of the horizontal half axis. The board gets its box
 * as if it were not turned, and the angle beside it.
 */
class SKShapeEllipse : public SKBaseShape
{
public:
    void init() override;
    void build(double x, double y, double width, double height, SKPoints &points, int handle, float angle,
               const std::vector<SKBuffer> *memberIds) override;
    void adjust(double x, double y, double width, double height, SKPoints &points, int handle, double presentAngle,
                float newAngle, const std::vector<SKBuffer> *memberIds) override;

private:
    void emit(SKPoints &points, const SKPoint &centre, double halfWidth, double halfHeight);
};
