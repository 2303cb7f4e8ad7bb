/*
 * Stores bytes in a ring whose unread part can be read through one plain pointer. The storage is
 * twice the capacity, and write() refreshes the second half whenever unread bytes run past the
 * end. Equal positions can mean empty or full, so two flags tell these cases apart.
 */
#include "accelerate/cyclebuffer.h"

#include <algorithm>

CCycleBuffer::CCycleBuffer(int32_t capacity)
    : m_capacity(std::clamp(capacity, 4096, 65536))
    , m_storage(std::make_unique<uint8_t[]>(size_t(m_capacity) * 2))
{}

CCycleBuffer::~CCycleBuffer() = default;

int32_t CCycleBuffer::write(const uint8_t *data, int32_t length)
{
    const int32_t count = std::min(length, freeSize());
    if (count <= 0)
        return 0;
    const int32_t start = m_writePos;
    // With a capacity of 4096, writing 100 bytes at 4000 puts 96 at the end and 4 at the start.
    const int32_t first = std::min(count, m_capacity - start);
    std::copy_n(data, first, m_storage.get() + start);
    std::copy_n(data + first, count - first, m_storage.get());
    // What now lies in front of the read position is read behind the end.
    if (first < count || start < m_readPos)
        std::copy_n(m_storage.get(), m_capacity, m_storage.get() + m_capacity);
    m_writePos = (start + count) % m_capacity;
    // After a write of at least one byte, equal positions can only mean full.
    m_full = m_writePos == m_readPos;
    m_empty = false;
    return count;
}

int32_t CCycleBuffer::read(uint8_t *dest, int32_t length)
{
    const int32_t count = std::min(length, usedSize());
    if (count <= 0)
        return 0;
    std::copy_n(m_storage.get() + m_readPos, count, dest);
    m_readPos = (m_readPos + count) % m_capacity;
    m_empty = m_readPos == m_writePos;
    m_full = false;
    return count;
}

const uint8_t *CCycleBuffer::peek(uint32_t *available) const
{
    *available = uint32_t(usedSize());
    return m_empty ? nullptr : m_storage.get() + m_readPos;
}

void CCycleBuffer::reset()
{
    m_readPos = 0;
    m_writePos = 0;
    m_empty = true;
    m_full = false;
}

int32_t CCycleBuffer::usedSize() const
{
    if (m_empty)
        return 0;
    if (m_full)
        return m_capacity;
    const int32_t ahead = m_writePos - m_readPos;
    // Read position 4000 and write position 4 give -3996, plus 4096 makes 100 unread bytes.
    return ahead > 0 ? ahead : ahead + m_capacity;
}
