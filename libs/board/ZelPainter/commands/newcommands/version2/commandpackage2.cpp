/*
 * Writes the package's start as pack flag, force flag and 16-bit count, reads it back in the same
 * order, and lists the members.
 */
#include "commands/newcommands/version2/commandpackage2.h"

#include <QDataStream>

namespace Board {

CommandPackage2::CommandPackage2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandPackage(scene, view)
{
    m_type = TypePackage2;
}

QList<CommandHeader *> CommandPackage2::getMembers() const
{
    // m_keys gives the order; a key without a member, or with a null one, is skipped.
    QList<CommandHeader *> alive;
    for (const QString &key : m_keys) {
        if (CommandHeader *member = m_members.value(key))
            alive.append(member);
    }
    return alive;
}

void CommandPackage2::writeStart(QDataStream &stream, int count) const
{
    stream << m_packFlag << m_force << quint16(count);
}

quint32 CommandPackage2::readStart(QDataStream &stream)
{
    quint16 count = 0;
    stream >> m_packFlag >> m_force >> count;
    return count;
}

} // namespace Board
