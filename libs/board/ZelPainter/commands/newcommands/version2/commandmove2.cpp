/*
 * Moves items, leaving locked ones alone unless the force flag is set. The record is the base
 * part, the force flag, a 16-bit count and the positions in single precision; deserialize reads
 * them in that same order.
 */
#include "commands/newcommands/version2/commandmove2.h"

#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandMove2::CommandMove2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandMove(scene, view)
{
    m_type = TypeMove2;
}

bool CommandMove2::mayMove(const ZelXShape *item) const
{
    return m_force || !item->isLockAll();
}

void CommandMove2::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandMove2 *>(next);
    if (!step)
        return;
    m_phase = step->m_phase;
    m_done = false;
    // Force is only ever added: one forced step makes the whole merged move forced.
    m_force |= step->m_force;
    takeEndPositions(*step);
    applyStep();
}

QByteArray CommandMove2::serialize()
{
    // Once a locked item is included, mayMove has to pass it wherever the record is read.
    m_force |= hasLockedItem();
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    // startMove takes no more items than fit.
    stream << m_force << quint16(m_positions.size());
    writePositions(stream);
    return record;
}

void CommandMove2::deserialize(QDataStream &stream, bool isRealTime)
{
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    quint16 count = 0;
    stream >> m_force >> count;
    readPositions(stream, count);
}

} // namespace Board
