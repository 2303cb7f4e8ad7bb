/*
 * Forms a group from items on the board and gives it its look, whether the group was made here or
 * comes in a record. initFromShape copies an existing group into plain fields, serialize writes
 * them, and deserialize fills them from a record, after which the first forward run of doCommand
 * gets the group from takeGroup. Undo takes the group off the board but keeps m_group, so a redo
 * shows the same one. A record with an unusable place or rotation clears m_isReadable, and
 * doCommand then does nothing.
 */
#include "commands/newcommands/commandshapeinfo.h"

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandpackage.h"
#include "commands/newcommands/recordentries.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"

#include <QDebug>

#include <limits>

namespace Board {

CommandShapeInfo::CommandShapeInfo(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeShapeInfo;
}

void CommandShapeInfo::initFromShape(ZelXShapeGroup *group, bool pretest)
{
    m_pretest = pretest;
    m_group = group;
    m_itemId = group->getItemId();
    m_infoByte = 1;
    m_shapeLibType = group->getShapeLibType();
    m_zValue = group->getZValue();
    // The casts bring the values to the single precision in which serialize writes them.
    m_x = float(group->getX());
    m_y = float(group->getY());
    m_width = float(group->getWidth());
    m_height = float(group->getHeight());
    m_rotation = float(group->getRotation());
    m_penWidth = quint8(group->getStoredPenWidth());
    m_isDashed = group->getLineStyle() != 0;
    m_lineColor = group->getLineXColor();
    m_fillColor = group->getFillXColor();
    m_corners = group->getCorners();
    m_memberIds = group->getShapeIds().toVector();
}

/** Those of the named items that are free or belong to the group already. */
QList<ZelXShape *> CommandShapeInfo::findMembers(const ZelXShape *group) const
{
    QList<ZelXShape *> members;
    // Ids without an item on the board are passed over, so the group may come out smaller than the
    // record says: of three ids with one item deleted, two members remain.
    for (const ZelXUuid &id : m_memberIds) {
        ZelXShape *shape = m_scene->userFindShape(id);
        if (shape && !shape->isShapeGroup() && (!shape->isInGroup() || shape->getGroup() == group))
            members.append(shape);
    }
    return members;
}

void CommandShapeInfo::applyLook(ZelXShapeGroup *group) const
{
    if (!m_isReadable)
        return;
    group->setShapeLibType(m_shapeLibType);
    group->setCorners(m_corners);
    group->setRotation(m_rotation);
    group->setLineColor(m_lineColor);
    group->setFillColor(m_fillColor);
    group->setPenWidth(m_penWidth);
    group->setDashed(m_isDashed);
    group->setSize(m_width, m_height);
    group->setOrigin(m_x, m_y);
}

QList<ZelXShape *> CommandShapeInfo::getItems() const
{
    // A replay tells of a group that the board has already.
    auto *group = m_group ? m_group.data() : dynamic_cast<ZelXShapeGroup *>(m_scene->userFindShape(m_itemId));
    return group ? QList<ZelXShape *>{group} : QList<ZelXShape *>();
}

bool CommandShapeInfo::isValid() const
{
    const QList<ZelXShape *> items = getItems();
    return !items.isEmpty() && !items.first()->isLockAll();
}

void CommandShapeInfo::doCommand()
{
    if (m_done || !m_isReadable)
        return;
    m_done = true;
    if (m_isUndo) {
        m_scene->removeShapeGroupItem(m_group);
        ZelSceneControl *control = m_group ? m_scene->getSceneControl() : nullptr;
        if (control)
            control->removeDatas({m_group});
        return;
    }
    // A group made here was set by initFromShape, so takeGroup serves records. If it gives null, a
    // later run tries again.
    if (!m_group)
        m_group = takeGroup();
    if (m_group)
        m_scene->addShapeGroupItem(m_group);
}

/** The group with the members and the look that the record says. Null when it says nothing that could be shown. */
ZelXShapeGroup *CommandShapeInfo::takeGroup()
{
    ZelXShape *known = m_scene->userFindShape(m_itemId);
    // The known item is handed over before its type is checked. findMembers just compares the
    // pointer, so null or an item that is no group does no harm there.
    const QList<ZelXShape *> members = findMembers(known);
    if (members.isEmpty() || (known && !known->isShapeGroup())) {
        qCWarning(logBoard) << "shape without items left out" << m_itemId.toString();
        return nullptr;
    }
    // A group that the board has under this id is filled anew, so that no second one appears with
    // the same id. The check above has let through nothing but a group or null, which the cast
    // relies on.
    auto *group = static_cast<ZelXShapeGroup *>(known ? known : ZelXShape::createShape(ShapeGroup, m_scene));
    if (!group)
        return nullptr;
    group->setItemId(m_itemId);
    group->setOwnerUid(m_uid);
    group->setZValue(m_zValue);
    group->setShapes(members);
    applyLook(group);
    group->updateStyle(true);
    return group;
}

QByteArray CommandShapeInfo::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    // This holds for doubles too, so each coordinate takes four bytes. deserialize must set the
    // same precision, or the fields from the first coordinate on would be read from the wrong
    // bytes.
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    const auto writePlace = [&](double x, double y) { stream << m_scene->normalizeX(x) << m_scene->normalizeY(y); };
    stream << m_itemId << m_infoByte << m_shapeLibType << m_zValue;
    writePlace(m_x, m_y);
    writePlace(m_width, m_height);
    stream << m_rotation << m_penWidth << m_isDashed << m_lineColor << m_fillColor;

    // The count is a single byte. Of 300 corners the first 255 are written; without the cut the
    // byte would say 44, and the reader would take the bytes of a corner for the member count.
    const QVector<shapeGroupCorner> corners = m_corners.mid(0, std::numeric_limits<quint8>::max());
    stream << quint8(corners.size());
    for (const shapeGroupCorner &corner : corners) {
        stream << corner.isValid;
        writePlace(corner.x, corner.y);
    }
    const QVector<ZelXUuid> memberIds = m_memberIds.mid(0, maxItems);
    stream << quint16(memberIds.size());
    for (const ZelXUuid &id : memberIds)
        stream << id;
    return record;
}

void CommandShapeInfo::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    m_isReadable = canReadBody();
    if (!m_isReadable)
        return;
    // One bad value makes the record unreadable for good, but reading goes on in the order of the
    // fields. Width and height pass through here as well, since serialize normalizes them like a
    // point.
    const auto readPlace = [this](QDataStream &in, float &x, float &y) {
        in >> x >> y;
        x = float(m_scene->recoveryX(x));
        y = float(m_scene->recoveryY(y));
        m_isReadable &= UBGeometryUtils::isFinitePoint(QPointF(x, y));
    };
    stream >> m_itemId >> m_infoByte >> m_shapeLibType >> m_zValue;
    readPlace(stream, m_x, m_y);
    readPlace(stream, m_width, m_height);
    quint8 cornerCount = 0;
    quint16 memberCount = 0;
    stream >> m_rotation >> m_penWidth >> m_isDashed >> m_lineColor >> m_fillColor >> cornerCount;
    m_isReadable &= stream.status() == QDataStream::Ok && qIsFinite(m_rotation);
    m_corners = readEntries(stream, cornerCount, [&readPlace](QDataStream &in) {
        shapeGroupCorner corner;
        in >> corner.isValid;
        readPlace(in, corner.x, corner.y);
        return corner;
    });
    // The index is not in the record. It follows from the order, so corners must be written in
    // theirs.
    for (int i = 0; i < m_corners.size(); ++i)
        m_corners[i].index = i;
    stream >> memberCount;
    m_memberIds = readValues<ZelXUuid>(stream, memberCount);
    if (!m_isReadable)
        qCWarning(logBoard) << "shape record without a place on the board" << toKeyString();
}

void addNewShape(CommandPackage *package, ZelXShape *shape, ZelGraphicsScene *scene)
{
    const auto group = dynamic_cast<ZelXShapeGroup *>(shape);
    if (!group) {
        package->addCommand(shape->sendShape(true));
        return;
    }
    // The members go into the package ahead of the group, because takeGroup looks them up by id
    // and gives no group when it finds none.
    for (ZelXShape *member : group->getShapes())
        package->addCommand(member->sendShape(true));
    auto *info = static_cast<CommandShapeInfo *>(createCommand(TypeShapeInfo, scene, scene->getFirstView(), true));
    if (!info)
        return;
    // The fields are filled before the scene and the package get the command, so neither is handed
    // one without an id and members.
    info->initFromShape(group, true);
    scene->addCommand(info);
    package->addCommand(info);
}

} // namespace Board
