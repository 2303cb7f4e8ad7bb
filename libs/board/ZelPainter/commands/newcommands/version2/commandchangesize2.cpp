/*
 * Extends the size command with a force flag that travels between the header and the item count.
 * While it is set, isValid() passes and mayResize() lets size-locked items through.
 */
#include "commands/newcommands/version2/commandchangesize2.h"

#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandChangeSize2::CommandChangeSize2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandChangeSize(scene, view)
{
    m_type = TypeChangeSize2;
    m_compact = true;
}

bool CommandChangeSize2::isValid() const
{
    return m_force || CommandChangeSize::isValid();
}

bool CommandChangeSize2::mayResize(const ZelXShape *item) const
{
    return m_force || !item->isLockSize();
}

void CommandChangeSize2::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandChangeSize2 *>(next);
    if (!step)
        return;
    m_phase = step->m_phase;
    m_done = false;
    m_force |= step->m_force;
    // With 3 targets here and 2 in the step, the phase and the force flag are already taken over,
    // but the sizes stay and applyStep() is not reached.
    if (step->m_targetData.size() != m_targetData.size())
        return;
    m_targetData = step->m_targetData;
    applyStep();
}

QByteArray CommandChangeSize2::serialize()
{
    // Must come before the flag is written. It stays set afterwards, so this board's own checks
    // give way too.
    m_force |= hasSizeLockedItem();
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << m_force << quint16(m_targetData.size());
    writeItems(stream);
    return record;
}

void CommandChangeSize2::deserialize(QDataStream &stream, bool isRealTime)
{
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    quint16 count = 0;
    stream >> m_force >> count;
    readItems(stream, count);
}

} // namespace Board
