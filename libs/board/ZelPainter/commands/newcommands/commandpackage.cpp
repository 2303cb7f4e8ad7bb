/*
 * Runs a set of other commands as one step by passing each call on to them. Members are held by
 * weak pointers under their keys, so one that is destroyed drops out by itself. A record names
 * members by key only: deserialize leaves an empty place for each, which addCommand fills when it
 * is given the command with that key. Calls go to the members that getMembers finds alive.
 */
#include "commands/newcommands/commandpackage.h"

#include "commands/newcommands/recordentries.h"

#include <algorithm>

namespace Board {

CommandPackage::CommandPackage(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypePackage;
}

void CommandPackage::addCommand(CommandHeader *member)
{
    if (!member)
        return;
    m_done = false;
    const QString key = member->toKeyString();
    // Has to be asked before the access below, which creates a missing entry; afterwards each key
    // would look known and m_keys would stay empty.
    if (!m_members.contains(key))
        m_keys.append(key);
    QPointer<CommandHeader> &place = m_members[key];
    // A living member keeps its place, and a second command with the same key is ignored.
    if (!place)
        place = member;
}

bool CommandPackage::isValid() const
{
    const QList<CommandHeader *> all = getMembers();
    // One valid member is enough. Without living members the package is invalid unless forced.
    return m_force ||
           std::any_of(all.begin(), all.end(), [](const CommandHeader *member) { return member->isValid(); });
}

void CommandPackage::prepareRedoUndo(bool undo)
{
    m_isUndo = undo;
    // m_done is left alone here, so a package that already ran does nothing on the next doCommand.
    if (!isValid())
        return;
    m_done = false;
    for (CommandHeader *member : getMembers())
        member->prepareRedoUndo(undo);
}

void CommandPackage::rearm()
{
    CommandRedoUndo::rearm();
    for (CommandHeader *member : getMembers())
        member->rearm();
}

void CommandPackage::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    for (CommandHeader *member : getMembers())
        member->doCommand();
}

QByteArray CommandPackage::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    const QList<CommandHeader *> all = getMembers();
    // Counts living members, the same list that is written next; the number of keys could promise
    // more entries than follow.
    writeStart(stream, all.size());
    for (const CommandHeader *member : all)
        member->getActionIdPair().serialize(stream);
    return record;
}

void CommandPackage::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    m_items.clear();
    m_members.clear();
    m_keys.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    const auto readKey = [](QDataStream &in) {
        ZelCmdActionId id;
        id.deserialize(in);
        return id.toString();
    };
    for (const QString &key : readEntries(stream, readStart(stream), readKey)) {
        // A key that occurs twice in the record is entered once.
        if (m_members.contains(key))
            continue;
        m_members.insert(key, nullptr);
        m_keys.append(key);
    }
}

bool CommandPackage::isSelected() const
{
    const QList<CommandHeader *> all = getMembers();
    return std::any_of(all.begin(), all.end(), [](const CommandHeader *member) { return member->isSelected(); });
}

QList<CommandHeader *> CommandPackage::getMembers() const
{
    QList<CommandHeader *> alive;
    for (const QPointer<CommandHeader> &member : m_members) {
        if (member)
            alive.append(member);
    }
    return alive;
}

void CommandPackage::writeStart(QDataStream &stream, int count) const
{
    stream << quint32(count);
}

quint32 CommandPackage::readStart(QDataStream &stream)
{
    // Read as signed so that a value such as 0xFFFFFFFF becomes -1 and then 0, not a count of
    // billions.
    qint32 count = 0;
    stream >> count;
    return quint32(qMax(count, 0));
}

} // namespace Board
