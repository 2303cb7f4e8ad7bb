#pragma once

#include "zelpainterglobal.h"

#include <atomic>
#include <cstdint>
#include <memory>

/**
 * The ring into which a session pours the bytes of its panel. What is unread always lies in one piece, also across the
 * end of the ring: behind it the storage repeats its beginning.
 */
class ZELPAINTER_EXPORT CCycleBuffer
{
public:
    /** The capacity is kept between 4096 and 65536. */
    explicit CCycleBuffer(int32_t capacity);
    virtual ~CCycleBuffer();

    /** Gives how many bytes there was room for. */
    int32_t write(const uint8_t *data, int32_t length);
    int32_t read(uint8_t *dest, int32_t length);
    /** All unread bytes, which stay; null without any. */
    const uint8_t *peek(uint32_t *available) const;
    void reset();

    int32_t usedSize() const;
    int32_t freeSize() const { return m_capacity - usedSize(); }
    bool isEmpty() const { return m_empty; }
    bool isFull() const { return m_full; }
    int32_t readPos() const { return m_readPos; }
    int32_t writePos() const { return m_writePos; }

private:
    std::atomic_bool m_empty{true};
    std::atomic_bool m_full{false};
    const int32_t m_capacity;
    const std::unique_ptr<uint8_t[]> m_storage;
    std::atomic_int32_t m_readPos{0};
    std::atomic_int32_t m_writePos{0};
};
