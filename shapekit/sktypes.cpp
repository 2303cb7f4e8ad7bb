/*
 * Byte blocks for ids, colours and packets, and arithmetic on points that works in place.
 */
#include "shapekit/sktypes.h"

void SKBuffer::set(const void *bytes, int length)
{
    // The bytes may be the buffer's own.
    const auto *first = static_cast<const std::uint8_t *>(bytes);
    // The new vector is complete before the old storage is released, so copying from the buffer
    // itself works.
    data = first && length > 0 ? std::vector<std::uint8_t>(first, first + length) : std::vector<std::uint8_t>();
}

std::array<std::uint8_t, 4> SKBuffer::reversed4() const
{
    std::array<std::uint8_t, 4> reversed{};
    // Missing bytes leave zeros in front: {1, 2} becomes {0, 0, 2, 1}. Bytes after the fourth are
    // ignored.
    for (std::size_t i = 0; i < 4 && i < data.size(); ++i)
        reversed[3 - i] = data[i];
    return reversed;
}

std::string SKBuffer::toHex() const
{
    static const char digits[] = "0123456789abcdef";
    std::string text = "0x";
    for (std::uint8_t byte : data) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

SKBuffer SKBuffer::makeZeroColour()
{
    return makeColour(0, 0, 0, 0);
}

SKBuffer SKBuffer::makeColour(std::uint8_t a, std::uint8_t b, std::uint8_t c, std::uint8_t d)
{
    SKBuffer colour;
    // The arguments are stored back to front: makeColour(1, 2, 3, 4) holds 4, 3, 2, 1.
    colour.data = {d, c, b, a};
    return colour;
}

void SKPoint::multiply(const SKPoint &p)
{
    x *= p.x;
    y *= p.y;
}

void SKPoint::divide(const SKPoint &p)
{
    x /= p.x;
    y /= p.y;
}

void SKPoint::translate(double dx, double dy)
{
    x += dx;
    y += dy;
}

void SKPoint::moveTo(const SKPoint &p)
{
    x = p.x;
    y = p.y;
}
