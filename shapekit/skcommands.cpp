/*
 * Turns drawing, shape information and package commands into byte packets. Each packet starts with
 * the same header, followed by the fields of its kind in a fixed order, so moving a write changes
 * the format. Ids must be whole; otherwise the result is an empty buffer instead of a damaged
 * packet. Members are collected first, and toPacket() then writes their count and their ids.
 */
#include "shapekit/skcommands.h"

#include <algorithm>

namespace {

void writeColour(SKPacketWriter &packet, const SKBuffer &colour)
{
    // A colour of any other length is replaced, as the packet holds no length from which a reader
    // could tell.
    packet.append(colour.length() == 4 ? colour : SKBuffer::makeZeroColour());
}

void writeDashes(SKPacketWriter &packet, const SKShapeConfig &style)
{
    // Styles other than 1 and 2 send a single 0 and no lengths.
    if (style.lineStyle != 1 && style.lineStyle != 2) {
        packet.writeU8(0);
        return;
    }
    // Stays in force for widths that the switch doesn't name.
    std::uint8_t dash = 4;
    std::uint8_t gap = 4;
    switch (style.lineWidth) {
    case 2:
        dash = 6;
        gap = 7;
        break;
    case 4:
        dash = 9;
        gap = 12;
        break;
    case 8:
        dash = 13;
        gap = 21;
        break;
    }
    // The number of lengths that follow. Style 2 doubles the gap: width 8 sends 2, 13, 42, where
    // style 1 sends 2, 13, 21.
    packet.writeU8(2);
    packet.writeU8(dash);
    packet.writeU8(style.lineStyle == 2 ? 2 * gap : gap);
}

} // namespace

bool isWholeId(const SKBuffer &id)
{
    return id.length() == 16;
}

SKPacketWriter SKBaseCommand::header() const
{
    SKPacketWriter packet;
    packet.writeU8(std::uint8_t(type));
    packet.writeU8(std::uint8_t(version));
    packet.append(actionId);
    packet.writeU8(std::uint8_t(phase));
    packet.writeU8(flag);
    return packet;
}

SKBuffer SKBaseCommand::toPacket() const
{
    // The plain command consists of the header alone and is sent only in phase 2; in other phases
    // the buffer is empty.
    return phase == 2 && isWholeId(actionId) ? header().flatten() : SKBuffer();
}

SKPacketWriter SKDrawCommand::itemStart(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &at) const
{
    // The part that ordinary items and arcs share, up to the line colour. It checks no ids; both
    // callers do that first.
    SKPacketWriter packet = header();
    packet.writeU8(std::uint8_t(drawType));
    packet.writeU8(std::uint8_t(itemVersion));
    packet.append(itemId);
    packet.writeU32(zValue);
    packet.writeF64(at.x);
    packet.writeF64(at.y);
    packet.writeF64(scaleX);
    packet.writeF64(scaleY);
    packet.writeF64(rotation);
    packet.writeI32(reserved);
    packet.writeU32(style.lineWidth);
    writeColour(packet, style.lineColour);
    return packet;
}

SKBuffer SKDrawCommand::startPacket(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &first) const
{
    if (!isWholeId(actionId) || !isWholeId(itemId))
        return {};
    SKPacketWriter packet = itemStart(itemId, style, first);
    writeDashes(packet, style);
    // The end depends on the type: a polygon adds fill and visibility, a circle fill and a 1, an
    // ellipse only the fill, other types nothing.
    if (drawType == SKDrawPolygon || drawType == SKDrawCircle || drawType == SKDrawEllipse)
        writeColour(packet, style.fillColour);
    if (drawType == SKDrawCircle)
        packet.writeU8(1);
    if (drawType == SKDrawPolygon)
        packet.writeU8(style.visible);
    return packet.flatten();
}

SKBuffer SKDrawCommand::pointsPacket(const SKPoints &points, bool skipFirst) const
{
    // startPacket() already carries a first point as the item's position, and skipFirst leaves it
    // out here. Four points then give a count of 3, and a single point gives an empty buffer.
    const std::size_t first = skipFirst ? 1 : 0;
    if (!isWholeId(actionId) || points.size() <= first)
        return {};
    SKPacketWriter packet = header();
    packet.writeU8(std::uint8_t(drawType));
    packet.writeU32(std::uint32_t(points.size() - first));
    for (std::size_t i = first; i < points.size(); ++i) {
        packet.writeF64(points[i].x);
        packet.writeF64(points[i].y);
    }
    return packet.flatten();
}

SKBuffer SKDrawCommand::arcStartPacket(const SKBuffer &itemId, const SKShapeConfig &style, const SKPoint &centre,
                                       double radius, double startAngle, double endAngle,
                                       const std::array<std::uint8_t, 3> &flags) const
{
    if (!isWholeId(actionId) || !isWholeId(itemId))
        return {};
    SKPacketWriter packet = itemStart(itemId, style, centre);
    packet.writeF64(radius);
    packet.writeF64(startAngle);
    packet.writeF64(endAngle);
    for (std::uint8_t value : flags)
        packet.writeU8(value);
    // In an arc the radius, angles and flags come before the dashes, and the fill colour is always
    // written.
    writeDashes(packet, style);
    writeColour(packet, style.fillColour);
    return packet.flatten();
}

void SKShapeInfoCommand::addMember(const SKBuffer &id)
{
    // An id that isn't whole is passed over without counting, so that the count always matches the
    // ids gathered.
    if (!isWholeId(id))
        return;
    ++memberCount;
    memberIds.append(id);
}

SKBuffer SKShapeInfoCommand::toPacket() const
{
    if (!isWholeId(actionId) || !isWholeId(itemId))
        return {};
    SKPacketWriter packet = header();
    packet.append(itemId);
    packet.writeU8(infoFlag);
    packet.writeU16(shapeType);
    packet.writeU32(zValue);
    // Positions and sizes go out as 32-bit floats here, whereas the drawing commands send 64-bit
    // ones.
    packet.writeF32(float(origin.x));
    packet.writeF32(float(origin.y));
    packet.writeF32(float(size.width));
    packet.writeF32(float(size.height));
    packet.writeF32(angle);
    packet.writeU8(std::uint8_t(style.lineWidth));
    packet.writeU8(std::uint8_t(style.lineStyle));
    writeColour(packet, style.lineColour);
    writeColour(packet, style.fillColour);
    // The count has one byte, so corners beyond the 255th are left out. The loop uses the same
    // limit, which keeps count and list in agreement.
    const std::size_t count = std::min<std::size_t>(corners.size(), 255);
    packet.writeU8(std::uint8_t(count));
    for (std::size_t i = 0; i < count; ++i) {
        packet.writeU8(corners[i].valid);
        packet.writeF32(float(corners[i].x));
        packet.writeF32(float(corners[i].y));
    }
    // The ids follow without separators, 16 bytes each: three members make 48 bytes.
    packet.writeU16(std::uint16_t(memberCount));
    packet.append(memberIds.flatten());
    return packet.flatten();
}

void SKShapePackageCommand::addMember(const SKBuffer &memberActionId)
{
    if (!isWholeId(memberActionId))
        return;
    ++memberCount;
    memberActionIds.append(memberActionId);
}

SKBuffer SKShapePackageCommand::toPacket() const
{
    // A package without members isn't sent, while a shape information record may have none.
    if (memberCount < 1 || !isWholeId(actionId) || !isWholeId(itemId))
        return {};
    SKPacketWriter packet = header();
    packet.append(itemId);
    packet.writeU16(std::uint16_t(memberCount));
    packet.append(memberActionIds.flatten());
    return packet.flatten();
}
