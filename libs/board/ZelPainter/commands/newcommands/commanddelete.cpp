/*
 * Removes the items from the scene and, on undo, adds the same objects again, so the command keeps
 * pointers and not copies. After the removals the scene control is told in one call which entries
 * are gone. The record is a count and the ids. Derived commands adapt the count's format, the
 * grouping and the follow-up work through the virtual methods at the end.
 */
#include "commands/newcommands/commanddelete.h"

#include "commands/newcommands/recordentries.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxshape.h"

#include <QDataStream>
#include <QDebug>

namespace Board {

CommandDelete::CommandDelete(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeDelete;
}

void CommandDelete::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    qCInfo(logBoard) << "delete items, count :" << m_items.size() << "commandId :" << toKeyString();

    QList<ZelXShape *> deselected;
    QSet<ZelXShape *> known;
    for (ZelXShape *item : qAsConst(m_items)) {
        // The lock is checked in both directions, so an item locked after its removal isn't put
        // back by an undo either.
        if (item->isLockAll())
            continue;
        if (m_isUndo) {
            m_scene->userAddShape(item, true);
            restored(item);
            continue;
        }
        m_scene->userRemoveShape(item, true);
        ZelXShape *entry = selectable(item);
        // Several items can lead to the same entry: three parts of one group give one call of
        // removed and one entry for the control. The set makes this check quick, and the list
        // keeps the order.
        if (!known.contains(entry)) {
            known.insert(entry);
            removed(entry);
            deselected.append(entry);
        }
    }
    ZelSceneControl *control = m_scene->getSceneControl();
    if (control && !deselected.isEmpty())
        control->removeDatas(deselected);
}

QVariant CommandDelete::getItemState(ZelXShape *item) const
{
    return m_scene->isOnBoard(item);
}

void CommandDelete::setItemState(ZelXShape *item, const QVariant &state)
{
    // The state is a plain bool, as getItemState returns it: true for an item on the board.
    setOnBoard(item, state.toBool());
}

QByteArray CommandDelete::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    // writeCount and readCount have to agree on the number's size, or the ids after it are read
    // from the wrong place.
    writeCount(stream, m_items.size());
    for (const ZelXShape *item : qAsConst(m_items))
        stream << item->getItemId();
    return record;
}

void CommandDelete::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    m_done = false;
    // Cleared before the check below, so a record without a readable body leaves an empty command.
    m_items.clear();
    if (!canReadBody())
        return;
    for (const ZelXUuid &id : readValues<ZelXUuid>(stream, readCount(stream))) {
        if (ZelXShape *item = m_scene->userFindShape(id))
            m_items.append(item);
    }
}

void CommandDelete::writeCount(QDataStream &stream, int count) const
{
    stream << quint32(count);
}

quint32 CommandDelete::readCount(QDataStream &stream) const
{
    // Boards took it for a signed number: half of its range means no item.
    qint32 count = 0;
    stream >> count;
    // 0x80000000 is read as the lowest int and becomes 0, while 5 stays 5.
    return quint32(qMax(count, 0));
}

ZelXShape *CommandDelete::selectable(ZelXShape *item) const
{
    return item;
}

void CommandDelete::removed(ZelXShape *) {}

void CommandDelete::restored(ZelXShape *) {}

} // namespace Board
