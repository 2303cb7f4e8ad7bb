#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

/** An owned block of bytes: an id, a colour or a whole record on its way through the shape kit. */
struct SKBuffer
{
    std::vector<std::uint8_t> data;

    SKBuffer() = default;
    SKBuffer(const void *bytes, std::size_t length) { set(bytes, length); }

    int length() const { return int(data.size()); }
    void set(const void *bytes, std::size_t length);
};
