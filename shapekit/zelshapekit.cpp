/*
 * Takes draw and transform calls, keeps the current shape and turns what it draws into packets for
 * the host. drawShape and transformShape check their values, select the shape through takeShape
 * and call build, init or adjust on it. The shape calls back: beginShape collects ids and resets
 * the records, the draw methods send the members, and finishShape sends the information record and
 * then the package that lists them all. Mode, style and action id are shared state, so they must
 * be set before the shape is called.
 */
#include "shapekit/zelshapekit.h"

#include "shapekit/skcatalogue.h"
#include "shapekit/skgeometry.h"
#include "shapekit/skhost.h"
#include "shapekit/skshapecircular.h"
#include "shapekit/skshapeline.h"
#include "shapekit/skshapequardangle.h"
#include "shapekit/skshapetriangle.h"

#include <algorithm>

namespace {

SKBuffer colourOf(const std::uint8_t *bytes)
{
    // The caller's pointer must lead to at least four bytes.
    return bytes ? SKBuffer(bytes, 4) : SKBuffer::makeZeroColour();
}

} // namespace

ZELShapeKit::ZELShapeKit(std::uint32_t id)
    : viewId(id)
    , currentShape(new SKBaseShape)
{}

ZELShapeKit::~ZELShapeKit() = default;

void ZELShapeKit::setContentSize(double width, double height)
{
    contentSize = {width, height};
}

void ZELShapeKit::setShapeConfig(std::uint32_t lineWidth, std::uint32_t lineStyle, const std::uint8_t *lineColour,
                                 const std::uint8_t *fillColour)
{
    config.lineWidth = lineWidth;
    config.lineStyle = lineStyle;
    config.lineColour = colourOf(lineColour);
    config.fillColour = colourOf(fillColour);
}

void ZELShapeKit::drawShape(std::uint32_t type, std::uint32_t zValue, std::uint32_t phase, const std::uint8_t *itemId,
                            const std::uint8_t *actionId, double x, double y, double width, double height,
                            SKPoints *corners, int handle, double angle, const std::vector<SKBuffer> *memberIds)
{
    // Nothing is changed before the check, so a refused call leaves current shape, mode and action
    // id as they were.
    if (!accepts({x, y, width, height, angle}, corners))
        return;
    mode = phase;
    const bool isNew = takeShape(type, zValue, itemId, angle);
    // In other phases the action id of an earlier call stays in use, which ties the steps of one
    // drag together.
    if (phase == 0 || phase == 4)
        takeActionId(actionId);
    // Has to precede init, which takes its layout from size and origin.
    if (isNew)
        currentShape->setRect(x, y, width, height);
    if (!isDrawnShapeType(type))
        return; // a bare shape would still move the caller's corners
    if (corners)
        currentShape->build(x, y, width, height, *corners, handle, float(angle), memberIds);
    else if (isNew)
        currentShape->init();
}

void ZELShapeKit::transformShape(std::uint32_t type, std::uint32_t zValue, std::uint32_t phase,
                                 const std::uint8_t *itemId, const std::uint8_t *actionId, double x, double y,
                                 double width, double height, SKPoints *corners, double presentAngle, double newAngle,
                                 const std::vector<SKBuffer> *memberIds)
{
    // Corners are required here, since adjust turns existing points. A shape object created just
    // now will do, as the points come from the caller.
    if (!corners || !accepts({x, y, width, height, presentAngle, newAngle}, corners))
        return;
    mode = phase;
    takeShape(type, zValue, itemId, newAngle);
    if (phase == 0)
        takeActionId(actionId);
    currentShape->setRect(x, y, width, height);
    currentShape->adjust(x, y, width, height, *corners, 0, presentAngle, float(newAngle), memberIds);
}

bool ZELShapeKit::accepts(std::initializer_list<double> values, const SKPoints *corners) const
{
    // A positive width and an area of at least one pixel together make the height positive too, so
    // later divisions by the page size have a usable divisor.
    if (!SKGeometry::isFinite(contentSize.width) || !SKGeometry::isFinite(contentSize.height) ||
        contentSize.width <= 0 || contentSize.width * contentSize.height < 1.0) {
        skHostLog(int(viewId), "error draw content size");
        return false;
    }
    if (!std::all_of(values.begin(), values.end(), [](double value) { return SKGeometry::isFinite(value); }) ||
        (corners && !SKGeometry::isFinite(*corners))) {
        skHostLog(int(viewId), "error draw shape: a value is not finite");
        return false;
    }
    return true;
}

/** Makes the shape with this id the current one. True when it is a new object. */
bool ZELShapeKit::takeShape(std::uint32_t type, std::uint32_t zValue, const std::uint8_t *itemId, double angle)
{
    const SKBuffer id = itemId ? SKBuffer(itemId, 16) : skHostNewItemId(viewId);
    // A host that delivers no id leaves an empty buffer, which equals nothing, so the shape counts
    // as new.
    const bool isNew = !currentShape->itemId.equals(id) || currentShape->type != type;
    if (isNew)
        currentShape = createShapeByType(type);
    // A shape is created without arguments, so type, id and kit are filled in here before it can
    // draw. The angle must be set as well, because beginShape copies it into the record.
    currentShape->setTypeAndId(type, id);
    currentShape->kit = this;
    currentShape->zValue = zValue;
    currentShape->angle = float(angle);
    return isNew;
}

void ZELShapeKit::takeActionId(const std::uint8_t *actionId)
{
    currentActionId = actionId ? SKBuffer(actionId, 16) : skHostNewActionId(viewId);
}

bool ZELShapeKit::beginShape(int memberCount, const std::vector<SKBuffer> *memberIds)
{
    // The records are cleared even when the call fails, so no members of the previous shape remain
    // in them.
    infoCommand = SKShapeInfoCommand();
    packageCommand = SKShapePackageCommand();
    m_memberIds.clear();
    m_actionIds.clear();
    if (!isWholeId(currentActionId) || !isWholeId(currentShape->itemId))
        return false;
    // All ids are fetched and checked before the first packet goes out; a missing one ends the
    // shape with nothing sent. One member needs two action ids, its own and that of the
    // information record.
    for (int i = 0; i < memberCount; ++i) {
        const bool known = memberIds && std::size_t(i) < memberIds->size();
        m_memberIds.push_back(known ? memberIds->at(std::size_t(i)) : skHostNewItemId(viewId));
        m_actionIds.push_back(skHostNewActionId(viewId));
    }
    m_actionIds.push_back(skHostNewActionId(viewId)); // for the information record
    if (!std::all_of(m_memberIds.begin(), m_memberIds.end(), isWholeId) ||
        !std::all_of(m_actionIds.begin(), m_actionIds.end(), isWholeId))
        return false;

    infoCommand.shapeType = std::uint16_t(currentShape->type);
    infoCommand.itemId = currentShape->itemId;
    infoCommand.style = config;
    infoCommand.zValue = currentShape->zValue;
    infoCommand.angle = currentShape->angle;
    packageCommand.itemId = currentShape->itemId;
    packageCommand.phase = mode;
    return true;
}

void ZELShapeKit::drawPrimitive(const SKPoints &points, std::uint32_t drawType, const SKBuffer &itemId,
                                const SKShapeConfig *style)
{
    if (points.empty())
        return;
    // Start, points and finish are separate packets held together by one action id.
    SKDrawCommand start(drawType, 0);
    start.actionId = nextActionId();
    start.flag = 1;
    start.zValue = currentShape->zValue;
    // An ellipse is sent with its rotation; adjust of triangles and quadrangles turns the corners
    // themselves.
    if (drawType == SKDrawEllipse)
        start.rotation = currentShape->angle;
    infoCommand.addMember(itemId);
    packageCommand.addMember(start.actionId);
    send(start.startPacket(itemId, style ? *style : config, points.front()));

    SKDrawCommand middle(drawType, 1);
    middle.actionId = start.actionId;
    middle.flag = 1;
    send(middle.pointsPacket(points, true));

    SKDrawCommand finish(drawType, 2);
    finish.actionId = start.actionId;
    finish.flag = 1;
    send(finish.toPacket());
}

void ZELShapeKit::drawArc(const SKPoint &centre, double radius, double startAngle, double endAngle,
                          const std::array<std::uint8_t, 3> &flags, const SKBuffer &itemId)
{
    SKDrawCommand start(SKDrawArc, 0);
    start.actionId = nextActionId();
    start.flag = 1;
    start.zValue = currentShape->zValue;
    infoCommand.addMember(itemId);
    packageCommand.addMember(start.actionId);
    // Centre, radius and angles fit into the start packet, so there is no points packet in
    // between.
    send(start.arcStartPacket(itemId, config, centre, radius, startAngle, endAngle, flags));

    SKDrawCommand finish(SKDrawArc, 2);
    finish.actionId = start.actionId;
    finish.flag = 1;
    send(finish.toPacket());
}

void ZELShapeKit::finishShape(const SKPoints &corners)
{
    infoCommand.flag = 1;
    // The members have taken their ids from the front of the queue, so the one reserved for this
    // record is next. Calling this before drawing would mix them up.
    infoCommand.actionId = nextActionId();
    infoCommand.infoFlag = 1;
    // Origin and size are read only now, because shapes settle their bounds after drawing.
    infoCommand.origin = currentShape->origin;
    infoCommand.size = currentShape->size;
    infoCommand.setCorners(corners);
    packageCommand.addMember(infoCommand.actionId);
    send(infoCommand.toPacket());
    // The package goes last under the action id of the whole operation, once its list of members
    // is complete.
    packageCommand.actionId = currentActionId;
    send(packageCommand.toPacket());
}

SKBuffer ZELShapeKit::nextActionId()
{
    // A shape that draws more members than it announced still gets ids, but these come straight
    // from the host without the check in beginShape.
    if (m_actionIds.empty())
        return skHostNewActionId(viewId);
    SKBuffer id = std::move(m_actionIds.front());
    m_actionIds.pop_front();
    return id;
}

void ZELShapeKit::send(const SKBuffer &packet) const
{
    if (packet.length() > 0)
        skHostSendPacket(viewId, packet.data.data(), packet.length());
}

std::unique_ptr<SKBaseShape> createShapeByType(std::uint32_t type)
{
    if (type == SKArrow || type == SKLine)
        return std::make_unique<SKShapeLine>();
    // The range tests need the triangle and quadrangle kinds to be numbered without gaps for other
    // kinds. An unknown type gives a bare shape, so the result is not null.
    if (type >= SKTriangle && type <= SKUnnamedTriangle)
        return std::make_unique<SKShapeTriangle>();
    if (type >= SKQuadrilateral && type <= SKIsoscelesTrapezoid)
        return std::make_unique<SKShapeQuardangle>();
    switch (type) {
    case SKCircle:
        return std::make_unique<SKShapeCircular>();
    case SKSector:
        return std::make_unique<SKShapePartialCircle>();
    case SKEllipse:
        return std::make_unique<SKShapeEllipse>();
    default:
        return std::make_unique<SKBaseShape>();
    }
}
