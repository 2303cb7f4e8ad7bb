/*
 * Builds and checks the frames of the on/off protocol. A frame is head, command, length, type, 19
 * payload bytes, 8 bytes per rectangle, checksum and tail, with words stored low byte first. The
 * setters fill the payload and rectangles, from which serialize() makes the bytes; parse() first
 * lets the base class judge the header and then takes the fields back out. The frame length and
 * the number of rectangles must agree, since serialize() allocates by the one and writes by the
 * other.
 */
#include "accelerate/ktcpackages.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr uint8_t Head = 0x9A;
constexpr uint8_t Tail = 0xAA;
constexpr uint16_t HeaderSize = 6;
constexpr uint16_t PayloadStart = 5;
constexpr uint16_t RectSize = 8;
/** Longer frames are never accepted. */
constexpr uint16_t TooLong = 100;

uint16_t readWord(const uint8_t *data)
{
    return uint16_t(data[0] | data[1] << 8);
}

uint8_t *writeWord(uint8_t *data, int value)
{
    *data++ = uint8_t(value);
    *data++ = uint8_t(value >> 8);
    return data;
}

/** Over all but head, checksum and tail. */
uint8_t checksumOf(const uint8_t *frame, uint16_t length)
{
    // The sum wraps at 256. It stops before the last two bytes, which are checksum and tail.
    return std::accumulate(frame + 1, frame + length - 2, uint8_t(0),
                           [](uint8_t sum, uint8_t byte) { return uint8_t(sum + byte); });
}

} // namespace

int32_t KtcAcceleratePackageBase::parse(const uint8_t *data, uint16_t length)
{
    if (!data || length < HeaderSize)
        return TooShort;
    m_head = data[0];
    m_command = data[1];
    m_length = readWord(data + 2);
    m_type = data[4];
    // A length of 34 means one rectangle; 30 is refused, because 4 left-over bytes make none. The
    // fields are overwritten even when the result is NoHeader.
    const bool isHeader = m_head == Head && (m_command == OnOff || m_command == OnOffResponse) && m_type == 1 &&
                          m_length >= LeastLength && m_length < TooLong && (m_length - LeastLength) % RectSize == 0;
    return isHeader ? Good : NoHeader;
}

KtcOnOffPackage::KtcOnOffPackage(Command command)
{
    m_command = command;
}

void KtcOnOffPackage::serialize(uint8_t *&data, uint32_t &length)
{
    length = m_length;
    data = new uint8_t[length]{m_head, m_command};
    uint8_t *end = writeWord(data + 2, m_length);
    *end++ = m_type;
    end = std::copy(m_payload.begin(), m_payload.end(), end);
    for (const QRect &rect : std::as_const(m_rects)) {
        // QRect's right and bottom edges lie inside the rectangle: one at 0,0 of size 10 by 10 is
        // sent as 0, 0, 9, 9, and the two-point constructor in parse() restores the same size.
        for (const int value : {rect.left(), rect.top(), rect.right(), rect.bottom()})
            end = writeWord(end, value);
    }
    *end++ = checksumOf(data, m_length);
    *end = m_tail;
}

int32_t KtcOnOffPackage::parse(const uint8_t *data, uint16_t length)
{
    const int32_t header = KtcAcceleratePackageBase::parse(data, length);
    if (header != Good)
        return header;
    if (length < m_length)
        return TooShort;
    std::copy_n(data + PayloadStart, m_payload.size(), m_payload.begin());
    m_rects.clear();
    // Points at the checksum. In a frame of 34 bytes that is byte 32, and the only rectangle fills
    // bytes 24 to 31.
    const uint8_t *end = data + m_length - 2;
    for (const uint8_t *rect = data + PayloadStart + m_payload.size(); rect < end; rect += RectSize) {
        const auto value = [rect](int place) { return int(int16_t(readWord(rect + 2 * place))); };
        m_rects.append(QRect(QPoint(value(0), value(1)), QPoint(value(2), value(3))));
    }
    m_tail = end[1];
    if (m_tail != Tail)
        return NoHeader;
    return end[0] == checksumOf(data, m_length) ? Good : Damaged;
}

// The place counts from the start of the payload, not of the frame. A width of 3840 (0x0F00) at
// place 1 is stored as 00 0F.
void KtcOnOffPackage::setWord(int place, uint16_t value)
{
    writeWord(m_payload.data() + place, value);
}

AccelerateCmdOnOff::AccelerateCmdOnOff()
    : KtcOnOffPackage(OnOff)
{}

void AccelerateCmdOnOff::setOnOff(uint8_t on)
{
    m_payload[0] = on;
}

void AccelerateCmdOnOff::setOpsSize(uint16_t width, uint16_t height)
{
    setWord(1, width);
    setWord(3, height);
}

void AccelerateCmdOnOff::setBBTopLeft(uint16_t x, uint16_t y)
{
    setWord(5, x);
    setWord(7, y);
}

void AccelerateCmdOnOff::setBBBottomRight(uint16_t x, uint16_t y)
{
    setWord(9, x);
    setWord(11, y);
}

void AccelerateCmdOnOff::setPenWidth(uint16_t width)
{
    setWord(13, width);
}

void AccelerateCmdOnOff::setPenColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue)
{
    const uint8_t colour[] = {alpha, red, green, blue};
    std::copy(std::begin(colour), std::end(colour), m_payload.begin() + 15);
}

void AccelerateCmdOnOff::setExcludeRects(const QVector<QRect> &rects)
{
    m_rects = rects;
    // Has to change together with m_rects, or serialize() would write past its array.
    m_length = uint16_t(LeastLength + RectSize * rects.size());
}

AccelerateCmdOnOffRes::AccelerateCmdOnOffRes()
    : KtcOnOffPackage(OnOffResponse)
{}

std::shared_ptr<PackageBase> createKtcPackage(uint8_t type)
{
    // Also used for an echoed command: parse() overwrites the command byte, so command() still
    // tells the two apart.
    return type == 1 ? std::make_shared<AccelerateCmdOnOffRes>() : nullptr;
}
