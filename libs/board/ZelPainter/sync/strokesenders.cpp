/*
 * Remembers by the command's key who began each stroke or drag, and refuses live records with
 * which somebody else would go on. A start makes an entry and an end phase removes it. Records
 * without phases, inserted ones and those too short for a header pass without a trace.
 */
#include "sync/strokesenders.h"

#include "commands/newcommands/commandgroups.h"

#include <algorithm>

using namespace Board;

/** The channel may not name the sender, and a record not its author. */
static bool isFromAuthor(quint64 sender, const QByteArray &record)
{
    const quint64 author = CommandHeader::uidOf(record);
    return sender == 0 || author == 0 || author == sender;
}

bool StrokeSenders::isSomebodyElses(const QByteArray &itemId, quint64 sender) const
{
    // An empty id matches nothing, so beginnings that name no item don't block each other.
    return !itemId.isEmpty() && std::any_of(m_beginnings.begin(), m_beginnings.end(), [&](const Beginning &beginning) {
        return beginning.itemId == itemId && !beginning.mayBeBy(sender);
    });
}

bool StrokeSenders::accept(quint64 sender, const QByteArray &record, bool isRealTimeData)
{
    const quint8 phase = CommandHeader::phaseOf(record);
    if (record.size() < CommandHeader::headerSize || !hasPhases(groupOf(quint8(record.at(0)))) ||
        phase == PhaseInserted)
        return true;
    const QByteArray command = CommandHeader::keyOf(record);
    const auto known = m_beginnings.find(command);
    if (known != m_beginnings.end()) {
        if (isRealTimeData && !known->mayBeBy(sender))
            return false;
        if (isRealTimeData)
            known->sender = sender;
        if (isEndPhase(phase))
            m_beginnings.erase(known);
        return true;
    }
    // With no beginning known, only the author named in the record can speak against the sender.
    if (phase != PhaseStart)
        return !isRealTimeData || isFromAuthor(sender, record);
    const QByteArray itemId = CommandHeader::itemIdOf(record);
    // The command is new, but somebody else still has the same item in hand under another one.
    if (isRealTimeData && isSomebodyElses(itemId, sender))
        return false;
    m_beginnings.insert(command, {isRealTimeData ? std::optional(sender) : std::nullopt, itemId});
    return true;
}
