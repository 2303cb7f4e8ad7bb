#include "shapekit/sktypes.h"

void SKBuffer::set(const void *bytes, std::size_t length)
{
    // The bytes may be the buffer's own.
    const auto *first = static_cast<const std::uint8_t *>(bytes);
    data = length > 0 ? std::vector<std::uint8_t>(first, first + length) : std::vector<std::uint8_t>();
}
