/*
 * Writes and reads a page turn as tag, page and device code, in that order: 2 + 8 + 1 bytes, which
 * makes the 11 of recordSize.
 */
#include "commands/changepagecommand.h"

#include <QDataStream>

namespace Board {

ChangePageCommand::ChangePageCommand()
    : AbstractCommand(recordTag)
{}

void ChangePageCommand::serialize(QByteArray &record) const
{
    record.clear();
    QDataStream stream(&record, QIODevice::WriteOnly);
    stream << m_tag << m_page << m_deviceCode;
}

void ChangePageCommand::deserialize(const QByteArray &record)
{
    QDataStream stream(record);
    stream >> m_tag >> m_page >> m_deviceCode;
}

} // namespace Board
