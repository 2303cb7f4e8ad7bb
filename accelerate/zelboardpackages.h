#pragma once

#include "accelerate/packagebase.h"
#include "zelpainterglobal.h"

#include <QPoint>

#include <array>
#include <memory>

/** The header of all frames that the board and its panel exchange. Made by itself, it recognises headers. */
class ZELPAINTER_EXPORT ZelBoardAcceleratePackageBase : public PackageBase
{
public:
    enum Result : int32_t { Good = 0, TooShort = 1, NoHeader = 2, Damaged = 3 };

    static constexpr uint16_t HeaderSize = 7;
    /** Header, checksum and tail. */
    static constexpr uint16_t FramingSize = 9;

    /** Looks at the header only: the frame need not be complete. */
    int32_t parse(const uint8_t *data, uint16_t length) override;
    virtual bool isMatch(std::shared_ptr<PackageBase> response) const;

    uint16_t command() const { return m_command; }
    /** Of the payload. */
    uint8_t length() const { return m_length; }

protected:
    void readHeader(const uint8_t *data);

    uint8_t m_head = 0xE0;
    uint8_t m_source = 0x01;
    uint8_t m_destination = 0x80;
    uint8_t m_kind = 0x20;
    uint16_t m_command = 0;
    uint8_t m_length = 0;
    uint8_t m_checksum = 0;
    uint8_t m_tail = 0xF0;
    std::array<uint8_t, 8> m_payload{};
};

/** What the commands share: they differ in id, payload and setter only. */
class ZELPAINTER_EXPORT ZelBoardCommand : public ZelBoardAcceleratePackageBase
{
public:
    void serialize(uint8_t *&data, uint32_t &length) override;
    int32_t parse(const uint8_t *data, uint16_t length) override;
    /** Whether the panel's answer repeats this command. */
    bool isMatch(std::shared_ptr<PackageBase> response) const override;
    uint8_t checksum() const;
    uint8_t payloadSize() const { return m_payloadSize; }

protected:
    ZelBoardCommand(uint16_t command, uint8_t payloadSize);

    /** High byte first, from the given place of the payload on. */
    void setWord(int place, int value);
    void setPoints(QPoint topLeft, QPoint bottomRight);

private:
    /** Of the class; the length field is what a received frame says. */
    uint8_t m_payloadSize;
};

class ZELPAINTER_EXPORT ZelBoardHeartbeat : public ZelBoardCommand
{
public:
    ZelBoardHeartbeat();
};

class ZELPAINTER_EXPORT ZelBoardAccelerate : public ZelBoardCommand
{
public:
    ZelBoardAccelerate();
    void setAccelerate(bool on);
};

/** The size of the screen. */
class ZELPAINTER_EXPORT ZelBoardOpsRange : public ZelBoardCommand
{
public:
    ZelBoardOpsRange();
    void setRange(uint16_t width, uint16_t height);
};

/** Where the board lies. */
class ZELPAINTER_EXPORT ZelBoardBBRange : public ZelBoardCommand
{
public:
    ZelBoardBBRange();
    void setRange(QPoint topLeft, QPoint bottomRight);
};

/** Where the panel must not draw. */
class ZELPAINTER_EXPORT ZelBoardExcludeRange : public ZelBoardCommand
{
public:
    ZelBoardExcludeRange();
    void setRange(QPoint topLeft, QPoint bottomRight);
};

class ZELPAINTER_EXPORT ZelBoardPenWidth : public ZelBoardCommand
{
public:
    ZelBoardPenWidth();
    void setWidth(uint8_t width);
};

class ZELPAINTER_EXPORT ZelBoardPenColor : public ZelBoardCommand
{
public:
    ZelBoardPenColor();
    void setColor(uint8_t alpha, uint8_t red, uint8_t green, uint8_t blue);
};

class ZELPAINTER_EXPORT ZelBoardPenStyle : public ZelBoardCommand
{
public:
    ZelBoardPenStyle();
    void setStyle(uint8_t style);
};

class ZELPAINTER_EXPORT ZelBoardFPS : public ZelBoardCommand
{
public:
    ZelBoardFPS();
    void setFps(uint16_t fps);
};

/** Erasing, or the board was cleared. */
class ZELPAINTER_EXPORT ZelBoardMiscStatus : public ZelBoardCommand
{
public:
    ZelBoardMiscStatus();
    void setStatus(uint8_t status);
};

/** An empty packet for the command; null for ids that no command has. */
ZELPAINTER_EXPORT std::shared_ptr<PackageBase> createZelBoardPackage(uint16_t command);
