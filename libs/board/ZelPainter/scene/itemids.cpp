#include "scene/itemids.h"

#include "ZelUtils/zelsettings.h"
#include "commands/newcommands/commandheader.h"

// Documents read into one board and items drawn on another must never share an id, so the boards of a process usually
// count together.
static quint64 commonSequence = 0;

ItemIds::ItemIds(quint8 deviceCode)
    : m_deviceCode(deviceCode)
    , m_countsWithOthers(ZelSettings::instance()->getBackgroundConfig("UsingStaticSequence", true).toBool())
{}

ZelXUuid ItemIds::newItemId()
{
    quint64 &sequence = m_countsWithOthers ? commonSequence : m_sequence;
    ++sequence;
    return ZelXUuid(m_userId, m_groupId, m_deviceCode, sequence);
}

ZelXUuid ItemIds::newItemId(quint64 number)
{
    const quint64 sequence = m_base + number;
    passOver(sequence);
    return ZelXUuid(m_userId, m_groupId, m_deviceCode, sequence);
}

ZelCmdActionId ItemIds::newActionId() const
{
    return ZelCmdActionId(m_userId, Board::CommandHeader::newActionId(m_groupId, m_deviceCode));
}

void ItemIds::passOver(quint64 sequence)
{
    quint64 &current = m_countsWithOthers ? commonSequence : m_sequence;
    current = qMax(current, sequence);
}

quint64 ItemIds::lastSequence() const
{
    return m_countsWithOthers ? commonSequence : m_sequence;
}
