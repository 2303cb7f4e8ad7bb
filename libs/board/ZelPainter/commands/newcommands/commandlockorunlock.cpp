/*
 * Locks and unlocks items by replacing their whole flag words. The setters store the word before
 * and the word after for each item, and doCommand writes one of the two lists, depending on the
 * direction. A record holds item ids and new words only; on reading, the old words are taken from
 * the items of this board. Items and both word lists share one index and must grow together.
 */
#include "commands/newcommands/commandlockorunlock.h"

#include "commands/newcommands/recordentries.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandLockOrUnlock::CommandLockOrUnlock(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeLockOrUnlock;
}

void CommandLockOrUnlock::setLockAll(const QList<ZelXShape *> &items, bool lock)
{
    arm(items, lock ? quint32(ZelXShape::FlagLockAll) : 0);
}

void CommandLockOrUnlock::setLockSize(const QList<ZelXShape *> &items, bool lock)
{
    arm(items, lock ? quint32(ZelXShape::FlagLockSize) : 0);
}

/** Without a flag the items are unlocked. The word also tells of strokes without a tail, which must stay. */
void CommandLockOrUnlock::arm(const QList<ZelXShape *> &items, quint32 lockFlag)
{
    m_done = false;
    const quint32 locks = ZelXShape::FlagLockAll | ZelXShape::FlagLockSize;
    for (ZelXShape *item : items) {
        // Other bits survive both ways: an item with both locks and one further flag keeps just
        // that flag when unlocked.
        if (item)
            addItem(item, lockFlag ? item->getFlags() | lockFlag : item->getFlags() & ~locks);
    }
}

void CommandLockOrUnlock::addItem(ZelXShape *item, quint32 newFlags)
{
    m_items.append(item);
    m_oldFlags.append(item->getFlags());
    m_newFlags.append(newFlags);
}

void CommandLockOrUnlock::prepareRedoUndo(bool undo)
{
    // isValid is not asked, as it fails when every item is locked, which is the very state an
    // unlock starts from.
    m_isUndo = undo;
    m_done = false;
}

void CommandLockOrUnlock::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    m_scene->setIsDataModified(true);
    ZelSceneControl *control = m_scene->getSceneControl();
    const QList<quint32> &flags = m_isUndo ? m_oldFlags : m_newFlags;
    for (int i = 0; i < m_items.size(); ++i) {
        // Has to be read before setFlags overwrites it.
        const bool wasLocked = m_items[i]->isLockAll();
        m_items[i]->setFlags(flags[i]);
        if (wasLocked && control)
            control->updateLockedSelectedSymbol(m_items[i]);
    }
    if (control) {
        control->updateLockStatus();
        control->updateSelectedData(false);
    }
}

QByteArray CommandLockOrUnlock::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << quint32(m_items.size());
    for (int i = 0; i < m_items.size(); ++i)
        stream << m_items[i]->getItemId() << m_newFlags[i];
    return record;
}

void CommandLockOrUnlock::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    m_items.clear();
    m_oldFlags.clear();
    m_newFlags.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    // With a newer layout the lists stay empty, and doCommand then changes no item.
    if (!canReadBody())
        return;
    quint32 count = 0;
    stream >> count;
    for (const auto &entry : readValues<QPair<ZelXUuid, quint32>>(stream, count)) {
        // An id that is not found is dropped together with its word, which keeps the lists
        // aligned.
        if (ZelXShape *item = m_scene->userFindShape(entry.first))
            addItem(item, entry.second);
    }
}

} // namespace Board
