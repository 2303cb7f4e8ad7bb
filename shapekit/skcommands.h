#pragma once

#include "shapekit/skpacketwriter.h"

/** The board's own type codes for the items that make up a shape. */
enum SKDrawType : std::uint32_t {
    SKDrawCircle = 2,
    SKDrawEllipse = 6,
    SKDrawLine = 7,
    SKDrawPolygon = 13,
    SKDrawArc = 16
};

/**
 * Builders for the three kinds of command record that describe a shape to the board. An empty buffer means that there
 * is no record: for a missing id, a missing point, a package without members.
 */
class SKBaseCommand
{
public:
    explicit SKBaseCommand(std::uint32_t recordType = 0, std::uint32_t recordPhase = 0)
        : type(recordType)
        , phase(recordPhase)
    {}
    virtual ~SKBaseCommand() = default;

    /** The finishing record, for phase 2 only. */
    virtual SKBuffer toPacket() const;
    virtual SKPacketWriter header() const;

    std::uint32_t type;
    std::uint32_t version = 40;
    std::uint32_t phase;
    SKBuffer actionId;
    std::uint8_t flag = 0;
};

/** Draws one item of a shape in three records: start, points, finish. */
class SKDrawCommand : public SKBaseCommand
{
public:
    SKDrawCommand(std::uint32_t itemType, std::uint32_t recordPhase)
        : SKBaseCommand(71, recordPhase)
        , drawType(itemType)
    {}

    SKBuffer startPacket(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &first) const;
    SKBuffer pointsPacket(const SKPoints &points, bool skipFirst) const;
    SKBuffer arcStartPacket(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &centre, double radius,
                            double startAngle, double endAngle, const std::array<std::uint8_t, 3> &flags) const;

    std::uint32_t drawType;
    std::uint32_t itemVersion = 40;
    std::uint32_t zValue = 0;
    double scaleX = 1.0;
    double scaleY = 1.0;
    double rotation = 0.0;
    std::int32_t reserved = 0;

private:
    SKPacketWriter itemStart(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &at) const;
};

/** Describes the shape as a whole: kind, place, style, corners and the ids of its items. */
class SKShapeInfoCommand : public SKBaseCommand
{
public:
    SKShapeInfoCommand()
        : SKBaseCommand(89)
    {}

    void addMember(const SKBuffer &id);
    void setCorners(const SKPoints &points) { corners = points; }
    SKBuffer toPacket() const override;

    SKShapeConfig style;
    SKBuffer itemId;
    std::uint8_t infoFlag = 0;
    std::uint16_t shapeType = 0;
    std::uint32_t zValue = 0;
    SKPoint origin;
    SKSize size;
    float angle = 0;
    SKPoints corners;
    std::uint32_t memberCount = 0;
    SKPacketWriter memberIds;
};

/** Names the records that make one step of the shape. */
class SKShapePackageCommand : public SKBaseCommand
{
public:
    SKShapePackageCommand()
        : SKBaseCommand(90)
    {}

    void addMember(const SKBuffer &memberActionId);
    SKBuffer toPacket() const override;

    SKBuffer itemId;
    std::uint32_t memberCount = 0;
    SKPacketWriter memberActionIds;
};

/** Item and action ids are 16 bytes long; with any other length the rest of a record would shift. */
bool isWholeId(const SKBuffer &id);
