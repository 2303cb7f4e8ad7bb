/*
 * Carries a catalogue shape's insertion or change from its record to the board, and back again on
 * undo and redo. The record holds only ids; the member commands arrive separately through
 * addMember and wait until doCommand uses them up. With members waiting, doCommand inserts items
 * or copies looks; without them it replays an undo or redo from what the earlier run left in
 * m_items, m_before and m_after. During a drag the first command stays: merge hands each later
 * step to it through takeStep and runs it again, so m_done has to be cleared each time.
 */
#include "commands/newcommands/commandshapepackage.h"

#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandgroups.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/recordentries.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"

#include <algorithm>
#include <utility>

namespace Board {

CommandShapePackage::CommandShapePackage(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeShapePackage;
}

// Only phase, member ids and waiting members are replaced. The group, its items and m_before stay,
// so the whole drag remains one undoable change. An insertion is complete in one step and refuses
// any other.
bool CommandShapePackage::takeStep(const CommandShapePackage &step)
{
    if (step.m_itemId != m_itemId || m_phase == PhaseInserted)
        return false;
    m_phase = step.m_phase;
    m_memberIds = step.m_memberIds;
    m_members = step.m_members;
    m_done = false;
    return true;
}

QStringList CommandShapePackage::getMemberKeys() const
{
    QStringList keys;
    for (const ZelCmdActionId &id : m_memberIds)
        keys.append(id.toString());
    return keys;
}

void CommandShapePackage::addMember(CommandHeader *member)
{
    m_members.append(member);
    m_done = false;
}

QList<CommandHeader *> CommandShapePackage::getMembers() const
{
    QList<CommandHeader *> members;
    for (const QPointer<CommandHeader> &member : m_members) {
        if (member && m_phase == PhaseInserted)
            members.append(member);
    }
    return members;
}

QList<ZelXShape *> CommandShapePackage::getItems() const
{
    // Before the first step it may be off the board, by something that is still on its way to the others.
    auto *group = m_group ? m_group.data() : dynamic_cast<ZelXShapeGroup *>(m_scene->userFindShape(m_itemId));
    // Without a group, m_items is the answer: the items of an insertion that had no shape info, or
    // an empty list before anything was applied.
    if (!group)
        return m_items;
    // The group comes last: its look says more than that of its items.
    QList<ZelXShape *> items = m_group ? m_items : group->getShapes();
    items.append(group);
    return items;
}

// The phase decides what a state means: for an insertion a bool, on the board or off it; for a
// change the bytes of the item's look. setItemState reads it by the same rule, so both must be
// altered together.
QVariant CommandShapePackage::getItemState(ZelXShape *item) const
{
    return m_phase == PhaseInserted ? QVariant(m_scene->isOnBoard(item)) : item->getLook();
}

void CommandShapePackage::setItemState(ZelXShape *item, const QVariant &state)
{
    if (m_phase == PhaseInserted) {
        setOnBoard(item, state.toBool());
        return;
    }
    item->setLook(state.toByteArray());
    item->updateUI();
}

bool CommandShapePackage::isValid() const
{
    return m_group && !m_group->isLockAll();
}

// Runs once for each new set of members. A repeated call returns at m_done, which takeStep and
// addMember clear again.
void CommandShapePackage::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    QList<CommandHeader *> members;
    // The list is emptied before anything is applied, so members act only once. The next call
    // without new ones then takes the undo or redo path. Members deleted in the meantime are left
    // out.
    for (const QPointer<CommandHeader> &member : std::exchange(m_members, {})) {
        if (member)
            members.append(member);
    }
    if (m_phase == PhaseInserted) {
        if (!members.isEmpty())
            insertShape(members);
        for (ZelXShape *item : getItems())
            setOnBoard(item, !m_isUndo);
        // Only an undo takes the group out of the scene control, because the group has just left
        // the board. A redo puts nothing back there.
        ZelSceneControl *control = m_isUndo && m_group ? m_scene->getSceneControl() : nullptr;
        if (control)
            control->removeDatas({m_group});
    } else if (!members.isEmpty()) {
        // The state before the change must be taken before changeShape writes the first look.
        // Later steps skip this, so an undo after five steps returns to the look before the first.
        if (isStartPhase(m_phase))
            startChange();
        changeShape(members);
    } else if (m_group) {
        restoreItems(m_isUndo ? m_before : m_after);
    }
    // The last step: whoever is told may clear the board, and this command with it.
    m_scene->setIsDataModified(true);
}

void CommandShapePackage::insertShape(const QList<CommandHeader *> &members)
{
    m_items.clear();
    for (CommandHeader *member : members) {
        member->doCommand();
        if (const auto draw = dynamic_cast<CommandDraw *>(member)) {
            if (draw->getItem())
                m_items.append(draw->getItem());
        } else if (const auto info = dynamic_cast<CommandShapeInfo *>(member)) {
            m_group = info->getGroup();
        }
    }
}

void CommandShapePackage::startChange()
{
    m_group = m_scene->getShapeGroupData(m_itemId);
    // Only the start looks for the group, so with a null here changeShape returns early for all
    // later steps too, even if the lock is gone by then.
    if (m_group && m_group->isLockAll())
        m_group = nullptr;
    // Filled before getState, because getItems returns m_items once m_group is set.
    m_items = m_group ? m_group->getShapes() : QList<ZelXShape *>();
    m_before = m_group ? getState() : EarlierState();
}

void CommandShapePackage::changeShape(const QList<CommandHeader *> &members)
{
    if (!m_group)
        return;
    for (CommandHeader *member : members) {
        if (const auto draw = dynamic_cast<CommandDraw *>(member)) {
            // The drawn item serves only as a source of the look. It is paired with a board item
            // by id and type together; one without a partner changes nothing.
            ZelXShape *drawn = draw->getItem();
            if (ZelXShape *item = drawn ? findItem(drawn) : nullptr)
                item->setLook(drawn->getLook());
        } else if (const auto info = dynamic_cast<CommandShapeInfo *>(member)) {
            info->applyLook(m_group);
        }
    }
    m_group->updateUI();
    // Overwritten by each step, so a redo goes straight to the last one.
    m_after = getState();
}

/** The item on the board that has the place of the drawn one. */
ZelXShape *CommandShapePackage::findItem(const ZelXShape *drawn) const
{
    const auto it = std::find_if(m_items.begin(), m_items.end(), [drawn](const ZelXShape *item) {
        return item->getItemId() == drawn->getItemId() && item->getType() == drawn->getType();
    });
    return it == m_items.end() ? nullptr : *it;
}

void CommandShapePackage::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandShapePackage *>(next);
    if (!step || !takeStep(*step))
        return;
    // doCommand ends with a signal that may delete this command, so nothing of it may be touched
    // afterwards unless the pointer still holds.
    const QPointer<CommandHeader> self(this);
    doCommand();
    if (!self)
        return;
    if (isEndPhase(m_phase))
        finish();
    else
        showAuthorLabel();
}

QByteArray CommandShapePackage::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    // The layout is item id, 16-bit count, then the ids: three members give a 3 and three ids.
    // deserialize must read in the same order.
    stream << m_itemId << quint16(m_memberIds.size());
    for (const ZelCmdActionId &id : m_memberIds)
        id.serialize(stream);
    return record;
}

void CommandShapePackage::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    quint16 count = 0;
    stream >> m_itemId >> count;
    // The list may end up shorter than the count: with a count of 4 and data for two and a half
    // ids, two are kept.
    m_memberIds = readEntries(stream, count, [](QDataStream &in) {
        ZelCmdActionId id;
        id.deserialize(in);
        return id;
    });
}

void CommandShapePackage::finish()
{
    hideAuthorLabel();
}

} // namespace Board
