/*
 * Builds and reads the frames exchanged with a panel: head, source, destination, kind, two bytes
 * of command, payload length, payload, checksum and tail. To send, a setter fills the payload and
 * serialize() puts the framing around it. To receive, the base class's parse() judges the header
 * alone, createZelBoardPackage() picks the class for the id, and that class's parse() tests
 * checksum and tail. isMatch() then tells whether a package answers a given command.
 */
#include "accelerate/zelboardpackages.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <typeinfo>

namespace {

constexpr uint8_t Head = 0xE0;
constexpr uint8_t Tail = 0xF0;
constexpr uint8_t Host = 0x01;
constexpr uint8_t Panel = 0x80;
constexpr uint8_t Response = 0x10;
// Only a limit for recognising headers; the commands here carry at most 8 bytes.
constexpr uint8_t LongestPayload = 99;

bool isAddress(uint8_t address)
{
    return address == Host || address == Panel;
}

bool isKind(uint8_t kind)
{
    return kind == 0x10 || kind == 0x20 || kind == 0x30 || kind == 0x40;
}

} // namespace

// Reads seven bytes without testing for them; both parse() methods check the length first.
void ZelBoardAcceleratePackageBase::readHeader(const uint8_t *data)
{
    m_head = data[0];
    m_source = data[1];
    m_destination = data[2];
    m_kind = data[3];
    // High byte first: 00 10 gives 16.
    m_command = uint16_t(data[4] << 8 | data[5]);
    m_length = data[6];
}

int32_t ZelBoardAcceleratePackageBase::parse(const uint8_t *data, uint16_t length)
{
    if (!data || length < HeaderSize)
        return TooShort;
    readHeader(data);
    const bool isHeader = m_head == Head && isAddress(m_source) && isAddress(m_destination) && isKind(m_kind) &&
                          m_length <= LongestPayload;
    return isHeader ? Good : NoHeader;
}

bool ZelBoardAcceleratePackageBase::isMatch(std::shared_ptr<PackageBase> response) const
{
    // The cast gives null for a null response as well as for a foreign package. Commands go out
    // with kind 0x20 and an answer must have 0x10, so an echo is no match.
    const auto *answer = dynamic_cast<const ZelBoardAcceleratePackageBase *>(response.get());
    return answer && answer->m_command == m_command && answer->m_kind == Response && answer->m_length == m_length;
}

// The size must not exceed the 8 bytes of m_payload, since serialize() and parse() copy that many
// without a test.
ZelBoardCommand::ZelBoardCommand(uint16_t command, uint8_t payloadSize)
    : m_payloadSize(payloadSize)
{
    m_command = command;
    m_length = payloadSize;
}

// The array comes from new[] and is not kept here, so whoever receives it has to release it with
// delete[]. A fresh heartbeat becomes the ten bytes E0 01 80 20 00 01 01 00 20 F0.
void ZelBoardCommand::serialize(uint8_t *&data, uint32_t &length)
{
    length = m_payloadSize + FramingSize;
    data = new uint8_t[length]{m_head,  m_source, m_destination, m_kind, uint8_t(m_command >> 8), uint8_t(m_command),
                               m_length};
    uint8_t *end = std::copy_n(m_payload.begin(), m_payloadSize, data + HeaderSize);
    *end++ = checksum();
    *end = m_tail;
}

// Does not judge head, addresses or kind, so the base class's parse() has to accept the header
// first. It goes by the size of the class, not by the received length field; the caller has to
// compare the two, as the session's readFrame() does.
int32_t ZelBoardCommand::parse(const uint8_t *data, uint16_t length)
{
    if (!data || length < m_payloadSize + FramingSize)
        return TooShort;
    readHeader(data);
    std::copy_n(data + HeaderSize, m_payloadSize, m_payload.begin());
    m_checksum = checksum();
    if (m_checksum != data[HeaderSize + m_payloadSize])
        return Damaged;
    m_tail = data[HeaderSize + m_payloadSize + 1];
    return m_tail == Tail ? Good : Damaged;
}

bool ZelBoardCommand::isMatch(std::shared_ptr<PackageBase> response) const
{
    const PackageBase *answer = response.get();
    // Equal typeids mean the same class, which makes the cast below valid. All 8 payload bytes are
    // compared; those that a command does not use stay 0 on both sides.
    return answer && typeid(*answer) == typeid(*this) && ZelBoardAcceleratePackageBase::isMatch(response) &&
           static_cast<const ZelBoardCommand *>(answer)->m_payload == m_payload;
}

uint8_t ZelBoardCommand::checksum() const
{
    // Head and addresses are left out. For switching on, the header gives 0x20 ^ 0 ^ 2 ^ 1 = 0x23,
    // and the payload byte 1 turns this into 0x22.
    const auto header = uint8_t(m_kind ^ (m_command >> 8) ^ m_command ^ m_length);
    return std::accumulate(m_payload.begin(), m_payload.begin() + m_payloadSize, header, std::bit_xor<uint8_t>());
}

void ZelBoardCommand::setWord(int place, int value)
{
    // Keeps the low 16 bits: 1920 is 0x0780 and is stored as 07 80.
    m_payload[place] = uint8_t(value >> 8);
    m_payload[place + 1] = uint8_t(value);
}

void ZelBoardCommand::setPoints(QPoint topLeft, QPoint bottomRight)
{
    setWord(0, topLeft.x());
    setWord(2, topLeft.y());
    setWord(4, bottomRight.x());
    setWord(6, bottomRight.y());
}

// The commands by their ids.

ZelBoardHeartbeat::ZelBoardHeartbeat()
    : ZelBoardCommand(1, 1)
{}

ZelBoardAccelerate::ZelBoardAccelerate()
    : ZelBoardCommand(2, 1)
{
    // The zeroed payload would be neither on (1) nor off (2).
    setAccelerate(true);
}

void ZelBoardAccelerate::setAccelerate(bool on)
{
    m_payload[0] = on ? 1 : 2;
}

ZelBoardOpsRange::ZelBoardOpsRange()
    : ZelBoardCommand(3, 4)
{}

void ZelBoardOpsRange::setRange(uint16_t width, uint16_t height)
{
    setWord(0, width);
    setWord(2, height);
}

ZelBoardBBRange::ZelBoardBBRange()
    : ZelBoardCommand(4, 8)
{}

void ZelBoardBBRange::setRange(QPoint topLeft, QPoint bottomRight)
{
    setPoints(topLeft, bottomRight);
}

ZelBoardExcludeRange::ZelBoardExcludeRange()
    : ZelBoardCommand(5, 8)
{}

void ZelBoardExcludeRange::setRange(QPoint topLeft, QPoint bottomRight)
{
    setPoints(topLeft, bottomRight);
}

ZelBoardPenWidth::ZelBoardPenWidth()
    : ZelBoardCommand(6, 1)
{}

void ZelBoardPenWidth::setWidth(uint8_t width)
{
    m_payload[0] = width;
}

ZelBoardPenColor::ZelBoardPenColor()
    : ZelBoardCommand(7, 4)
{}

void ZelBoardPenColor::setColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue)
{
    // The assignment also zeroes the four bytes behind the colour, which isMatch() compares too.
    m_payload = {alpha, red, green, blue};
}

ZelBoardPenStyle::ZelBoardPenStyle()
    : ZelBoardCommand(8, 1)
{}

void ZelBoardPenStyle::setStyle(uint8_t style)
{
    m_payload[0] = style;
}

ZelBoardFPS::ZelBoardFPS()
    : ZelBoardCommand(9, 2)
{}

void ZelBoardFPS::setFps(uint16_t fps)
{
    setWord(0, fps);
}

ZelBoardMiscStatus::ZelBoardMiscStatus()
    : ZelBoardCommand(16, 1)
{}

void ZelBoardMiscStatus::setStatus(uint8_t status)
{
    m_payload[0] = status;
}

// The ids repeat those given to the constructors, and they jump from 9 to 16. A new command needs
// a case here as well, or the session's readFrame() rejects its frames.
std::shared_ptr<PackageBase> createZelBoardPackage(uint16_t command)
{
    switch (command) {
    case 1:
        return std::make_shared<ZelBoardHeartbeat>();
    case 2:
        return std::make_shared<ZelBoardAccelerate>();
    case 3:
        return std::make_shared<ZelBoardOpsRange>();
    case 4:
        return std::make_shared<ZelBoardBBRange>();
    case 5:
        return std::make_shared<ZelBoardExcludeRange>();
    case 6:
        return std::make_shared<ZelBoardPenWidth>();
    case 7:
        return std::make_shared<ZelBoardPenColor>();
    case 8:
        return std::make_shared<ZelBoardPenStyle>();
    case 9:
        return std::make_shared<ZelBoardFPS>();
    case 16:
        return std::make_shared<ZelBoardMiscStatus>();
    default:
        return nullptr;
    }
}
