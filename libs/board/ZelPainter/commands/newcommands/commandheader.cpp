#include "commands/newcommands/commandheader.h"

#include <QDataStream>

namespace Board {

CommandHeader::CommandHeader(quint64 uid, quint8 groupId, quint8 deviceCode)
    : m_uid(uid)
    , m_actionId(0)
    , m_groupId(groupId)
    , m_deviceCode(deviceCode)
{}

CommandHeader::~CommandHeader() = default;

void CommandHeader::merge(CommandHeader *, bool) {}

QByteArray CommandHeader::serialize()
{
    return QByteArray();
}

void CommandHeader::deserialize(QDataStream &, bool) {}

void CommandHeader::finish() {}

bool CommandHeader::skipHistory() const
{
    return false;
}

bool CommandHeader::isSelected() const
{
    return false;
}

QString CommandHeader::toKeyString() const
{
    return getActionIdPair().toString();
}

quint64 CommandHeader::newActionId(quint8, quint8)
{
    return 0;
}

} // namespace Board
