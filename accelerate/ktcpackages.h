#pragma once

#include "accelerate/packagebase.h"
#include "zelpainterglobal.h"

#include <QRect>
#include <QVector>

#include <array>
#include <memory>

/** The header of the on/off protocol's frames. Made by itself, it recognises headers. */
class ZELPAINTER_EXPORT KtcAcceleratePackageBase : public PackageBase
{
public:
    enum Result : int32_t { Good = 0, TooShort = 1, NoHeader = 2, Damaged = 3 };
    enum Command : uint8_t { OnOff = 0x0B, OnOffResponse = 0xB0 };

    /** Looks at the header only: the frame need not be complete. */
    int32_t parse(const uint8_t *data, uint16_t length) override;

    uint8_t command() const { return m_command; }
    uint8_t type() const { return m_type; }
    /** Of the whole frame. */
    uint16_t length() const { return m_length; }

protected:
    /** Of a frame without rectangles. */
    static constexpr uint16_t LeastLength = 26;

    uint8_t m_head = 0x9A;
    uint8_t m_tail = 0xAA;
    uint8_t m_command = 0;
    uint8_t m_type = 1;
    uint16_t m_length = LeastLength;
};

/** The command and its response hold the same fields. */
class ZELPAINTER_EXPORT KtcOnOffPackage : public KtcAcceleratePackageBase
{
public:
    void serialize(uint8_t *&data, uint32_t &length) override;
    /** Reads one whole frame. */
    int32_t parse(const uint8_t *data, uint16_t length) override;

protected:
    explicit KtcOnOffPackage(Command command);

    void setWord(int place, uint16_t value);

    /** As they stand in the frame: on, screen size, the board's corners, pen width and colour. */
    std::array<uint8_t, 19> m_payload{};
    QVector<QRect> m_rects;
};

class ZELPAINTER_EXPORT AccelerateCmdOnOff : public KtcOnOffPackage
{
public:
    AccelerateCmdOnOff();

    void setOnOff(uint8_t on);
    void setOpsSize(uint16_t width, uint16_t height);
    void setBBTopLeft(uint16_t x, uint16_t y);
    void setBBBottomRight(uint16_t x, uint16_t y);
    void setPenWidth(uint16_t width);
    void setPenColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue);
    void setExcludeRects(const QVector<QRect> &rects);
};

class ZELPAINTER_EXPORT AccelerateCmdOnOffRes : public KtcOnOffPackage
{
public:
    AccelerateCmdOnOffRes();
};

/** An empty response; null for types that there are none of. */
ZELPAINTER_EXPORT std::shared_ptr<PackageBase> createKtcPackage(uint8_t type);
