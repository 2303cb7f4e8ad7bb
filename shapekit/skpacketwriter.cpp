/*
 * Appends to the writer's buffer; floating-point values are copied bit for bit into an integer of
 * equal width and then take the integers' path.
 */
#include "shapekit/skpacketwriter.h"

#include <cstring>

void SKPacketWriter::append(const SKBuffer &buffer)
{
    m_packet.data.insert(m_packet.data.end(), buffer.data.begin(), buffer.data.end());
}

void SKPacketWriter::writeF32(float value)
{
    std::uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    writeBigEndian(bits, 4);
}

void SKPacketWriter::writeF64(double value)
{
    std::uint64_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    writeBigEndian(bits, 8);
}

void SKPacketWriter::writeBigEndian(std::uint64_t value, int bytes)
{
    // For two bytes, 0x1234 is shifted by 8, then 0, giving 0x12, 0x34.
    for (int shift = 8 * (bytes - 1); shift >= 0; shift -= 8)
        writeU8(std::uint8_t(value >> shift));
}
