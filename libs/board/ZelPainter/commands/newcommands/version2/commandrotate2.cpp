/*
 * Rotates items, size-locked ones only under force, and lets later steps merge into one command.
 * The record holds the base part, the force flag, a 16-bit count and the rotations.
 */
#include "commands/newcommands/version2/commandrotate2.h"

#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandRotate2::CommandRotate2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRotate(scene, view)
{
    m_type = TypeRotate2;
    m_compact = true;
}

bool CommandRotate2::isValid() const
{
    return m_force || CommandRotate::isValid();
}

bool CommandRotate2::mayRotate(const ZelXShape *item) const
{
    return m_force || !item->isLockSize();
}

void CommandRotate2::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandRotate2 *>(next);
    if (!step)
        return;
    m_phase = step->m_phase;
    m_done = false;
    m_force |= step->m_force;
    // Phase and force are taken over even if takeEndRotations returns false; only the applying is
    // skipped.
    if (takeEndRotations(*step))
        applyStep();
}

QByteArray CommandRotate2::serialize()
{
    m_force |= hasSizeLockedItem();
    QByteArray record = CommandRedoUndo::serialize();
    // Without Append, writing would start at the first byte and overwrite the base part.
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    // startRotate takes no more items than fit.
    stream << m_force << quint16(m_rotations.size());
    writeRotations(stream);
    return record;
}

void CommandRotate2::deserialize(QDataStream &stream, bool isRealTime)
{
    clearItems();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    // Has to match serialize: the bytes themselves don't tell whether a value took 4 or 8 of them.
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    quint16 count = 0;
    stream >> m_force >> count;
    readRotations(stream, count);
}

} // namespace Board
