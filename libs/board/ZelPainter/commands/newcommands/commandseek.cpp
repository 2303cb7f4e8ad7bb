/*
 * Writes and reads the announcement of an undo or redo, whose body is a direction byte followed by
 * the uid and action id of the target command.
 */
#include "commands/newcommands/commandseek.h"

#include <QDataStream>

namespace Board {

CommandSeek::CommandSeek(quint64 uid, quint8 groupId, quint8 deviceCode)
    : CommandHeader(uid, groupId, deviceCode)
{
    m_type = TypeSeek;
}

QByteArray CommandSeek::serialize()
{
    QByteArray record = CommandHeader::serialize();
    QDataStream stream(&record, QIODevice::Append);
    stream << quint8(m_isRedo) << m_targetUid << m_targetActionId;
    return record;
}

void CommandSeek::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandHeader::deserialize(stream, isRealTime);
    // Without a readable body, direction and target keep the values they had.
    if (!canReadBody())
        return;
    quint8 isRedo = 0;
    stream >> isRedo >> m_targetUid >> m_targetActionId;
    m_isRedo = isRedo != 0;
}

} // namespace Board
