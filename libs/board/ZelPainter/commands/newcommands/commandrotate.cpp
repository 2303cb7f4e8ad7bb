/*
 * Turns items by setting position and angle together, during a drag as well as in undo and redo.
 * startRotate, or a record of the start phase, fills m_rotations with a start and an end for each
 * entry; rotateBy or takeStep moves the end, and doCommand sets one or the other by direction.
 * Steps match entries by index, so m_rotations keeps entries whose item is not on this board,
 * while m_items holds just the items found.
 */
#include "commands/newcommands/commandrotate.h"

#include "commands/newcommands/recordentries.h"
#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxshape.h"

#include <cmath>

namespace Board {

CommandRotate::CommandRotate(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRotate(scene, view, TypeRotate, false)
{}

CommandRotate::CommandRotate(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion)
    : CommandDrag(scene, view, type, isSecondVersion)
{}

CommandRotate::~CommandRotate() = default;

void CommandRotate::clearItems()
{
    CommandDrag::clearItems();
    m_rotations.clear();
}

void CommandRotate::startRotate(const QList<ZelXShape *> &items)
{
    clearItems();
    for (ZelXShape *item : items) {
        if (!item || m_items.size() == maxItems)
            continue;
        m_items.append(item);
        ObjRotate rotation;
        rotation.id = item->getItemId();
        rotation.item = item;
        // In compact form the values go through float at once, so the numbers used here have the
        // precision of a float. 0.1 becomes about 0.1000000015, for instance.
        rotation.startPosition = QPointF(rounded(item->getX()), rounded(item->getY()));
        rotation.startRotation = rounded(item->getRotation());
        rotation.endPosition = rotation.startPosition;
        rotation.endRotation = rotation.startRotation;
        m_rotations.append(rotation);
    }
}

void CommandRotate::rotateBy(double angle)
{
    stopIfLocked();
    m_done = false;
    m_phase = PhaseRunning;
    // The angle adds to the start, not to the last step: from 30 degrees, rotateBy(10) and then
    // rotateBy(25) end at 55, not 65. The end position is left alone.
    for (ObjRotate &rotation : m_rotations) {
        if (rotation.item && !rotation.item->isLockSize())
            rotation.endRotation = rounded(rotation.startRotation + angle);
    }
}

bool CommandRotate::isLocked(const ZelXShape *item) const
{
    return item->isLockSize();
}

void CommandRotate::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    bool isRotated = false;
    bool isGroupRotated = false;
    for (const ObjRotate &rotation : qAsConst(m_rotations)) {
        if (!rotation.item || !mayChange(rotation.item))
            continue;
        const QPointF position = m_isUndo ? rotation.startPosition : rotation.endPosition;
        rotation.item->setPosAndRotation(position.x(), position.y(),
                                         m_isUndo ? rotation.startRotation : rotation.endRotation);
        isRotated = true;
        isGroupRotated |= rotation.item->isInGroup();
    }
    // One announcement covers the whole run, and there is none when no entry could be changed.
    if (isRotated)
        announceChange(isGroupRotated);
}

bool CommandRotate::takeStep(const CommandDrag &step)
{
    const QVector<ObjRotate> &rotations = static_cast<const CommandRotate &>(step).m_rotations;
    // A step with another number of entries is refused before anything is changed, since an index
    // would no longer mean the same item.
    if (rotations.size() != m_rotations.size())
        return false;
    for (int i = 0; i < m_rotations.size(); ++i) {
        const ObjRotate &next = rotations[i];
        if (!next.isUsable)
            continue;
        m_rotations[i].endPosition = next.endPosition;
        m_rotations[i].endRotation = next.endRotation;
    }
    return true;
}

QVariant CommandRotate::getItemState(ZelXShape *item) const
{
    return QVariantList{item->getX(), item->getY(), item->getRotation()};
}

void CommandRotate::setItemState(ZelXShape *item, const QVariant &state)
{
    const QVariantList values = state.toList();
    item->setPosAndRotation(values[0].toDouble(), values[1].toDouble(), values[2].toDouble());
}

void CommandRotate::exchangeItem(ZelXShape *item, ZelXShape *successor)
{
    CommandRedoUndo::exchangeItem(item, successor);
    for (ObjRotate &rotation : m_rotations) {
        if (rotation.item == item)
            rotation.item = successor;
    }
}

void CommandRotate::writeItems(QDataStream &stream) const
{
    // Entries without an item are written too, which keeps count and order the same for takeStep.
    // The start is not sent.
    for (const ObjRotate &rotation : m_rotations) {
        stream << rotation.id << m_scene->normalizeX(rotation.endPosition.x())
               << m_scene->normalizeY(rotation.endPosition.y()) << rotation.endRotation;
    }
}

void CommandRotate::readItems(QDataStream &stream, quint32 count)
{
    const auto readEntry = [this](QDataStream &in) {
        ObjRotate entry;
        double x = 0;
        double y = 0;
        in >> entry.id >> x >> y >> entry.endRotation;
        entry.endPosition = QPointF(rounded(m_scene->recoveryX(x)), rounded(m_scene->recoveryY(y)));
        entry.isUsable = UBGeometryUtils::isBoardPoint(entry.endPosition) && std::isfinite(entry.endRotation);
        return entry;
    };
    m_rotations = readEntries(stream, count, readEntry);
    // Items are looked up for the start record alone. Later ones bring ids and end values, which
    // takeStep copies into the command that already has its items.
    if (m_phase != PhaseStart)
        return;
    for (ObjRotate &rotation : m_rotations) {
        ZelXShape *item = rotation.isUsable ? m_scene->userFindShape(rotation.id) : nullptr;
        if (!item)
            continue;
        m_items.append(item);
        rotation.item = item;
        // The start is taken from the record, not from the item as it stands on this board, so
        // undo leads to the place and angle that the record named.
        rotation.startPosition = rotation.endPosition;
        rotation.startRotation = rotation.endRotation;
    }
}

} // namespace Board
