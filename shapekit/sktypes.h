#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

/** An owned block of bytes: an id, a colour or a whole record on its way through the shape kit. */
struct SKBuffer
{
    std::vector<std::uint8_t> data;

    SKBuffer() = default;
    SKBuffer(const void *bytes, int length) { set(bytes, length); }

    int length() const { return int(data.size()); }
    /** A length below 1 means empty. */
    void set(const void *bytes, int length);
    /** Same bytes; nothing equals an empty buffer. */
    bool equals(const SKBuffer &other) const { return !other.data.empty() && data == other.data; }
    std::array<std::uint8_t, 4> reversed4() const;
    std::string toHex() const;
    void dump() const;

    /** Colours hold alpha, blue, green and red in this order. */
    static SKBuffer makeZeroColour();
    static SKBuffer makeColour(std::uint8_t a, std::uint8_t b, std::uint8_t c, std::uint8_t d);
};

/** A point in board coordinates from 0 to 1, or in pixels inside a computation. */
struct SKPoint
{
    std::uint8_t valid = 1;
    double x = 0;
    double y = 0;

    SKPoint() = default;
    SKPoint(double pointX, double pointY)
        : x(pointX)
        , y(pointY)
    {}

    void multiply(const SKPoint &p);
    void divide(const SKPoint &p);
    void translate(double dx, double dy);
    /** Takes the place of another point, not its flag. */
    void moveTo(const SKPoint &p);
};

struct SKSize
{
    double width = 0;
    double height = 0;
};

using SKPoints = std::vector<SKPoint>;

/** The style of the board items that make up a shape. */
struct SKShapeConfig
{
    std::uint32_t lineWidth = 1;
    std::uint32_t lineStyle = 0; // 0 solid, 1 dashed, 2 dashed with long gaps
    SKBuffer lineColour;
    SKBuffer fillColour;
    std::uint8_t visible = 1;
};
