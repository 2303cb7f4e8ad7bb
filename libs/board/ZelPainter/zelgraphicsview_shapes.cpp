#include "shapekit/skhost.h"

// The catalogue is not on the board yet: its kit gets no ids, so it makes no records.

SKBuffer skHostNewItemId(std::uint32_t)
{
    return {};
}

SKBuffer skHostNewActionId(std::uint32_t)
{
    return {};
}

void skHostLog(int, const char *) {}

void skHostSendPacket(std::uint32_t, const std::uint8_t *, int) {}
