/*
 * Grows one byte buffer in call order, so the sequence of writes is itself the layout of the
 * record.
 */
#pragma once

#include "shapekit/sktypes.h"

/** Puts a record together, every number with its most significant byte first. */
class SKPacketWriter
{
public:
    int totalLength() const { return m_packet.length(); }

    void append(const SKBuffer &buffer);
    void writeU8(std::uint8_t value) { m_packet.data.push_back(value); }
    void writeU16(std::uint16_t value) { writeBigEndian(value, 2); }
    void writeU32(std::uint32_t value) { writeBigEndian(value, 4); }
    /* The cast keeps the two's complement bits: -1 becomes four bytes of 0xFF. */
    void writeI32(std::int32_t value) { writeU32(std::uint32_t(value)); }
    void writeF32(float value);
    void writeF64(double value);

    /* Refers to the live buffer, so later writes show through it. */
    const SKBuffer &flatten() const { return m_packet; }
    void dump() const;

private:
    void writeBigEndian(std::uint64_t value, int bytes);

    SKBuffer m_packet;
};
