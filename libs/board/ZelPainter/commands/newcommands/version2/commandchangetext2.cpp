/*
 * Puts a force flag between the common header and the text; both directions keep this order.
 */
#include "commands/newcommands/version2/commandchangetext2.h"

#include <QDataStream>

namespace Board {

CommandChangeText2::CommandChangeText2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandChangeText(scene, view)
{
    m_type = TypeChangeText2;
}

QByteArray CommandChangeText2::serialize()
{
    // Or-ing keeps a flag that is already set, so later records of this command carry it even when
    // hasLockedItem() no longer finds one.
    m_force |= hasLockedItem();
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << m_force;
    writeText(stream);
    return record;
}

void CommandChangeText2::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    m_items.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (!canReadBody())
        return;
    stream >> m_force;
    readText(stream);
}

} // namespace Board
