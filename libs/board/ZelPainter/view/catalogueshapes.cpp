/*
 * Translates between the board and its shape kit: positions become shares of the board, ids and
 * colours become bytes. insert, change and turn first give the kit the board's size and the pen,
 * then have it draw. The kit answers through the skHost functions, which find the view by its
 * number, and handleShapeData turns a record into a command for the scene. The shape on the board
 * thus comes from the record, not from the call that asked for it.
 */
#include "view/catalogueshapes.h"

#include "ZelPainterBase/paintparam.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandheader.h"
#include "imagehandler.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "shapekit/skcatalogue.h"
#include "shapekit/skhost.h"
#include "shapekit/zelshapekit.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxshapegroup.h"

#include <QDataStream>
#include <QDebug>

#include <algorithm>

namespace {

/** Of a new shape. */
const double shapeSide = 200;
// Longer than occupiedSide, so one item can block only one place of a cascade.
const double cascadeStep = 50;
/** Two items whose corners are this near lie on each other. */
const int occupiedSide = 30;

SKBuffer bufferOf(const QByteArray &bytes)
{
    return SKBuffer(bytes.constData(), bytes.size());
}

// The pointer is good only while the bytes live. A temporary lasts until the end of the statement,
// so the result may be passed on in the same call but not kept in a variable.
const std::uint8_t *bytesOf(const QByteArray &bytes)
{
    return reinterpret_cast<const std::uint8_t *>(bytes.constData());
}

/** In the order of the records. */
QByteArray colourBytes(const ZelXColor &colour)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << colour;
    return bytes;
}

/** The kit works on the whole board, whose size is 1 in both directions. */
SKPoint shareOf(const ZelGraphicsScene *scene, double x, double y)
{
    // On a board of 2000 by 1000 the point (500, 500) becomes (0.25, 0.5). Lengths are converted
    // the same way, so a square has different shares in width and height.
    return SKPoint(x / scene->recoveryX(1), y / scene->recoveryY(1));
}

SKPoints sharesOf(const ZelGraphicsScene *scene, const QVector<shapeGroupCorner> &corners)
{
    SKPoints points;
    // Corners that are not valid stay in the list with their mark, so the others keep their
    // positions in it.
    for (const shapeGroupCorner &corner : corners) {
        points.push_back(shareOf(scene, corner.x, corner.y));
        points.back().valid = corner.isValid;
    }
    return points;
}

std::vector<SKBuffer> memberIds(const ZelXShapeGroup *group)
{
    std::vector<SKBuffer> ids;
    for (const ZelXUuid &id : group->getShapeIds())
        ids.push_back(bufferOf(id.toByteArray()));
    return ids;
}

/** The first place, from the point on, near which no item begins. */
QPointF moveToPoint(const QList<QGraphicsItem *> &items, QPointF point)
{
    QVector<QPoint> corners;
    for (const QGraphicsItem *item : items)
        corners.append(item->sceneBoundingRect().topLeft().toPoint());
    const auto isOccupied = [&corners](QPointF place) {
        // The square reaches from 15 before the place to 14 after it. With an item at (100, 100)
        // that place is taken, and the next, (150, 150), is free because its square begins at 135.
        const QRect near(int(place.x()) - occupiedSide / 2, int(place.y()) - occupiedSide / 2, occupiedSide,
                         occupiedSide);
        return std::any_of(corners.begin(), corners.end(), [near](QPoint corner) { return near.contains(corner); });
    };
    // Ends because there are finitely many corners and each can hold up one step at most.
    while (isOccupied(point))
        point += QPointF(cascadeStep, cascadeStep);
    return point;
}

} // namespace

// What the kit asks for

SKBuffer skHostNewItemId(std::uint32_t viewId)
{
    // A view may be gone when the kit asks. Then the id is empty.
    ZelGraphicsView *view = ZelGraphicsView::getAllShapeLib(int(viewId));
    return view ? bufferOf(view->createNewItemId().toByteArray()) : SKBuffer();
}

SKBuffer skHostNewActionId(std::uint32_t viewId)
{
    ZelGraphicsView *view = ZelGraphicsView::getAllShapeLib(int(viewId));
    return view ? bufferOf(view->createNewActionId().toByteArray()) : SKBuffer();
}

void skHostLog(int, const char *text)
{
    qCWarning(logBoard) << text;
}

void skHostSendPacket(std::uint32_t viewId, const std::uint8_t *bytes, int length)
{
    // QByteArray copies the bytes here, so the record doesn't depend on the kit's buffer after the
    // call.
    if (ZelGraphicsView *view = ZelGraphicsView::getAllShapeLib(int(viewId)))
        view->handleShapeData(QByteArray(reinterpret_cast<const char *>(bytes), length));
}

CatalogueShapes::CatalogueShapes(ZelGraphicsView &view, int kitId, double width, double height)
    : m_view(view)
    , m_kit(std::make_unique<ZELShapeKit>(quint32(kitId)))
{
    m_kit->setContentSize(width, height);
}

// Stands here because the header only declares ZELShapeKit, and unique_ptr needs the whole type to
// delete it.
CatalogueShapes::~CatalogueShapes() = default;

void CatalogueShapes::handleShapeData(const QByteArray &record)
{
    ZelGraphicsScene *scene = m_view.getScene();
    // One that it can't read, the board tells nobody.
    if (Board::CommandHeader *command = Board::parseCommand(record, true, scene, &m_view))
        scene->addShapeLibCommand(command, record);
}

// What the board asks for

/** The board may have other pages than at the last call. */
void CatalogueShapes::prepareShapeKit(int width, int lineStyle, const ZelXColor &lineColour,
                                      const ZelXColor &fillColour)
{
    // Needs a scene, which the callers check. Pen and size are settings of the kit and no
    // arguments of its drawing calls, so they are set before each of these. Otherwise a shape
    // would be drawn with those of the one before.
    m_kit->setContentSize(m_view.getScene()->recoveryX(1), m_view.getScene()->recoveryY(1));
    m_kit->setShapeConfig(quint32(width), quint32(lineStyle), bytesOf(colourBytes(lineColour)),
                          bytesOf(colourBytes(fillColour)));
}

void CatalogueShapes::setShapeConfig(double width, int lineStyle, const ZelXColor &lineColour,
                                     const ZelXColor &fillColour)
{
    if (m_view.getScene())
        prepareShapeKit(int(width), lineStyle, lineColour, fillColour);
}

void CatalogueShapes::insert(int type, int x, int y)
{
    ZelGraphicsScene *scene = m_view.getScene();
    // The sign is tested before the cast, which would turn -1 into a large positive number.
    if (!scene || type < 0 || !isDrawnShapeType(quint32(type)))
        return;
    // The kit works on one shape at a time.
    const ZelSceneControl *control = m_view.getSceneCtl();
    if (SuperGraphicsAchorItemManager *handles = control ? control->getSuperGraphicsAchorItemManager() : nullptr)
        handles->stop();
    // One above the highest item, so the new shape lies on top.
    const int layer = scene->getMaxZValue() + 1;
    scene->updateZValueRange(layer);
    // The place becomes the middle of the shape: (500, 400) in the scene gives a corner at (400,
    // 300).
    const QPointF middle = m_view.mapToScene(x, y);
    const SKPoint corner = shareOf(scene, middle.x() - shapeSide / 2, middle.y() - shapeSide / 2);
    const SKPoint size = shareOf(scene, shapeSide, shapeSide);
    insertShape(type, layer, corner.x, corner.y, size.x, size.y);
}

void CatalogueShapes::insertShape(int type, int zValue, double x, double y, double width, double height)
{
    ZelGraphicsScene *scene = m_view.getScene();
    const PaintParam *pen = scene->getPaintParam();
    const ZelXColor colour = pen->getLineColor();
    // The head of an arrow is filled.
    const bool isArrow = type == SKArrow;
    prepareShapeKit(m_view.getCurrentLineWidth(), isArrow ? LineSolid : pen->getLineStyle(), colour,
                    isArrow ? colour : ZelXColor());
    // The id is made here and not left to the kit, so that the shape can be looked up afterwards.
    const ZelXUuid id = m_view.createNewItemId();
    m_kit->drawShape(quint32(type), quint32(zValue), Board::PhaseInserted, bytesOf(id.toByteArray()),
                     bytesOf(m_view.createNewActionId().toByteArray()), x, y, width, height, nullptr, 0, 0, nullptr);
    // Finds the shape only if its record has reached the scene by the time drawShape returns.
    // Otherwise nothing is selected.
    if (ZelXShape *shape = scene->userFindShape(id))
        scene->getImageHandler()->selectInserted({shape});
}

/** False when nothing is to be drawn. A lock ends the change that is under way. */
bool CatalogueShapes::prepareShapeChange(const ZelXShapeGroup *group, int phase)
{
    if (!group || group->isReleased() || !m_view.getScene())
        return false;
    // The last step passes in spite of the lock. So when stopOperation comes back here with it,
    // the change is finished and stopOperation isn't called a second time. At the first step
    // nothing is under way yet, and refusing is enough.
    if (group->isLockAll() && phase != Board::PhaseFinished) {
        // This calls here again for the last step.
        ZelSceneControl *control = m_view.getSceneCtl();
        if (control && phase != Board::PhaseStart)
            control->stopOperation();
        return false;
    }
    // The group's own pen, not the one now chosen on the board, so a change leaves its look alone.
    prepareShapeKit(group->getStoredPenWidth(), group->getLineStyle(), group->getLineXColor(), group->getFillXColor());
    return true;
}

void CatalogueShapes::change(double x, double y, ZelXShapeGroup *group, int handle,
                             const QVector<shapeGroupCorner> &corners, int phase)
{
    // The lock is looked at first, so it also ends a change that comes without corners.
    if (!prepareShapeChange(group, phase) || corners.isEmpty())
        return;
    const ZelGraphicsScene *scene = m_view.getScene();
    // The origin is the caller's, while the size is still the one stored in the group.
    const SKPoint origin = shareOf(scene, x, y);
    const SKPoint size = shareOf(scene, group->getWidth(), group->getHeight());
    const std::vector<SKBuffer> members = memberIds(group);
    SKPoints points = sharesOf(scene, corners);
    m_kit->drawShape(group->getShapeLibType(), quint32(group->getZValue()), quint32(phase),
                     bytesOf(group->getItemId().toByteArray()), nullptr, origin.x, origin.y, size.x, size.y, &points,
                     handle, group->getRotation(), &members);
}

void CatalogueShapes::turn(ZelXShapeGroup *group, double angle, int phase)
{
    if (!prepareShapeChange(group, phase))
        return;
    const ZelGraphicsScene *scene = m_view.getScene();
    const SKPoint origin = shareOf(scene, group->getX(), group->getY());
    const SKPoint size = shareOf(scene, group->getWidth(), group->getHeight());
    const std::vector<SKBuffer> members = memberIds(group);
    // The kit gets a copy, so the group's own corners stay as they are during the call. Unlike in
    // change, an empty list is passed on.
    SKPoints points = sharesOf(scene, group->getCorners());
    // Both the present rotation and the angle are handed over, and the group itself isn't turned
    // here.
    m_kit->transformShape(group->getShapeLibType(), quint32(group->getZValue()), quint32(phase),
                          bytesOf(group->getItemId().toByteArray()), nullptr, origin.x, origin.y, size.x, size.y,
                          &points, group->getRotation(), angle, &members);
}

QPointF CatalogueShapes::createTopLeftPos(QPointF point) const
{
    // Starts 100 to the right and below, so from (0, 0) with an item at (100, 100) it gives (150,
    // 150).
    return moveToPoint(m_view.getScene()->getAllItems(), point + QPointF(100, 100));
}
