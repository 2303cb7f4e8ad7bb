#include "zelgraphicsview.h"

#include "commands/newcommands/commandheader.h"

// Documents read into one board and items drawn on another must never share an id, so the boards of a process usually
// count together.
quint64 ZelGraphicsView::g_sequence = 0;

ZelXUuid ZelGraphicsView::createNewItemId()
{
    quint64 &sequence = m_usesStaticSequence ? g_sequence : m_itemSequence;
    ++sequence;
    return ZelXUuid(m_uid, m_groupId, m_deviceCode, sequence);
}

ZelXUuid ZelGraphicsView::createNewItemId(quint64 offset)
{
    const quint64 sequence = m_itemBaseId + offset;
    setCurrentItemId(sequence);
    return ZelXUuid(m_uid, m_groupId, m_deviceCode, sequence);
}

void ZelGraphicsView::setCurrentItemId(quint64 sequence)
{
    quint64 &current = m_usesStaticSequence ? g_sequence : m_itemSequence;
    current = qMax(current, sequence);
}

quint64 ZelGraphicsView::getCurrentItemSequence() const
{
    return m_usesStaticSequence ? g_sequence : m_itemSequence;
}

ZelCmdActionId ZelGraphicsView::createNewActionId()
{
    return ZelCmdActionId(m_uid, Board::CommandHeader::newActionId(m_groupId, m_deviceCode));
}
