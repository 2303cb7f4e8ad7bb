#pragma once

#include "shapekit/sktypes.h"

class ZELShapeKit;

/**
 * One shape of the catalogue while the kit works on it: where it is, what it looks like, and how it sends itself as
 * board items. A bare object draws nothing. Corner lists are relative to the origin, before and after each call; input
 * that cannot be drawn leaves them alone.
 */
class SKBaseShape
{
public:
    SKBaseShape() = default;
    virtual ~SKBaseShape() = default;

    void setTypeAndId(std::uint32_t shapeType, const SKBuffer &id);

    virtual void setRect(double x, double y, double width, double height);
    /** Lays out a new shape in its rectangle. */
    virtual void init() {}
    /** Keeps the rule of its kind after the corner "handle" was moved, and sends the shape. */
    virtual void build(double x, double y, double width, double height, SKPoints &corners, int handle, float angle,
                       const std::vector<SKBuffer> *memberIds);
    /** Turns the shape from one angle to another and sends it. */
    virtual void adjust(double x, double y, double width, double height, SKPoints &corners, int handle,
                        double presentAngle, float newAngle, const std::vector<SKBuffer> *memberIds);

    void drawPolyline(const SKPoints &points, const SKBuffer &itemId);
    void drawPolylineWithStyle(const SKPoints &points, const SKBuffer &itemId, const SKShapeConfig &style);
    void drawLine(const SKPoint &a, const SKPoint &b, const SKBuffer &itemId);
    void drawCircle(const SKPoints &points, const SKBuffer &itemId);
    void drawEllipse(const SKPoints &points, const SKBuffer &itemId);
    void drawArc(const SKPoint &centre, double radius, double startAngle, double endAngle,
                 const std::array<std::uint8_t, 3> &flags, const SKBuffer &itemId);
    void drawArrowHead(const SKPoint &tail, const SKPoint &tip, const SKBuffer &itemId);
    void drawCornerMark(const SKPoint &a, const SKPoint &vertex, const SKPoint &b, const SKBuffer &itemId);

    void setBoundsFromCorners(const SKPoints &corners);
    void setBoundsFromCornersRelative(SKPoints &corners);

    std::uint32_t type = 0;
    SKBuffer itemId;
    SKPoint origin;
    SKSize size;
    std::uint32_t zValue = 0;
    float angle = 0;
    ZELShapeKit *kit = nullptr;

protected:
    const SKSize &page() const;
    /** Moves the origin to the smallest corner and makes the corners relative to it. The size stays. */
    void setOriginFromCorners(SKPoints &corners);
    /** The corners and the first one again. */
    static SKPoints closed(SKPoints corners);
};
