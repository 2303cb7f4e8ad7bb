#pragma once

#include "shapekit/skcommands.h"

#include <deque>
#include <memory>

class SKBaseShape;

/**
 * Makes exact shapes from a catalogue code, a rectangle or a list of corners, and hands each to the host as command
 * records, one after the other. It never touches a board. Owned by a board's view; GUI thread only.
 *
 * Positions and sizes that come in are parts of the whole board (0 to 1); corners are relative to the shape's origin.
 * The board may change its size between two calls, so nothing in pixels is kept.
 */
class ZELShapeKit
{
public:
    explicit ZELShapeKit(std::uint32_t viewId);
    ~ZELShapeKit();

    /** Width and full height of the board in pixels. */
    void setContentSize(double width, double height);
    /** Colours are four bytes alpha, blue, green, red; null is transparent. */
    void setShapeConfig(std::uint32_t lineWidth, std::uint32_t lineStyle, const std::uint8_t *lineColour,
                        const std::uint8_t *fillColour);
    /**
     * Makes or updates a shape. Phase 4 inserts, 0 to 2 are a drag. Without corners a new shape lays itself out and an
     * existing one stays as it is. Ids have 16 bytes; null asks the host for a new one.
     */
    void drawShape(std::uint32_t type, std::uint32_t zValue, std::uint32_t phase, const std::uint8_t *itemId,
                   const std::uint8_t *actionId, double x, double y, double width, double height, SKPoints *corners,
                   int handle, double angle, const std::vector<SKBuffer> *memberIds);
    /** Turns a shape from its present angle to a new one, both in degrees. */
    void transformShape(std::uint32_t type, std::uint32_t zValue, std::uint32_t phase, const std::uint8_t *itemId,
                        const std::uint8_t *actionId, double x, double y, double width, double height,
                        SKPoints *corners, double presentAngle, double newAngle,
                        const std::vector<SKBuffer> *memberIds);

    /**
     * Called by the shapes, in this order. beginShape draws every id that the records will need: it answers false,
     * and nothing may be sent, when one is missing, because items without their package would wait for ever.
     */
    bool beginShape(int memberCount, const std::vector<SKBuffer> *memberIds);
    /** Id of the member item at this place, valid between beginShape and finishShape. */
    const SKBuffer &memberId(int place) const { return m_memberIds.at(std::size_t(place)); }
    void drawPrimitive(const SKPoints &points, std::uint32_t drawType, const SKBuffer &itemId,
                       const SKShapeConfig *style = nullptr);
    void drawArc(const SKPoint &centre, double radius, double startAngle, double endAngle,
                 const std::array<std::uint8_t, 3> &flags, const SKBuffer &itemId);
    void finishShape(const SKPoints &corners);

    std::uint32_t viewId;
    SKSize contentSize;
    std::uint32_t mode = 0;
    SKShapeConfig config;
    std::unique_ptr<SKBaseShape> currentShape;
    SKBuffer currentActionId;
    // Of the shape that is being sent.
    SKShapeInfoCommand infoCommand;
    SKShapePackageCommand packageCommand;

private:
    bool accepts(std::initializer_list<double> values, const SKPoints *corners) const;
    bool takeShape(std::uint32_t type, std::uint32_t zValue, const std::uint8_t *itemId, double angle);
    void takeActionId(const std::uint8_t *actionId);
    SKBuffer nextActionId();
    void send(const SKBuffer &packet) const;

    std::vector<SKBuffer> m_memberIds;
    std::deque<SKBuffer> m_actionIds;
};

/** An object of the class that draws this code; a bare shape, which draws nothing, for codes outside the catalogue. */
std::unique_ptr<SKBaseShape> createShapeByType(std::uint32_t type);
