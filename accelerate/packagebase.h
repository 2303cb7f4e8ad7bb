#pragma once

#include <cstdint>

/** One frame of a panel's serial protocol. */
class PackageBase
{
public:
    virtual ~PackageBase() = default;

    /** Makes the bytes of a frame; the caller deletes the array. */
    virtual void serialize(uint8_t *& /*data*/, uint32_t & /*length*/) {}
    /** 0 when the bytes are a good frame. What else it says belongs to the protocol. */
    virtual int32_t parse(const uint8_t * /*data*/, uint16_t /*length*/) { return 0; }
};
