/*
 * Appends the page to the base record of a command, reads it back in the same order, and
 * recognises page turns of both record families.
 */
#include "commands/newcommands/commandchangepage.h"

#include <QDataStream>

namespace Board {

CommandChangePage::CommandChangePage(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeChangePage;
}

QByteArray CommandChangePage::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << m_page;
    return record;
}

void CommandChangePage::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    stream >> m_page;
}

bool isPageRecord(const QByteArray &record)
{
    // The bytes 05 1E are 5 and 30, the tag of ChangePageCommand. The test for an empty record
    // must come before at(0), which needs a first byte.
    return record.startsWith("\x05\x1E") || (!record.isEmpty() && quint8(record.at(0)) == TypeChangePage);
}

// Gives null for old-style page turns too, unless their first byte equals TypeChangePage. The
// caller owns the command, which is read as a real-time one.
CommandChangePage *parsePageCommand(const QByteArray &record, ZelGraphicsScene *scene, ZelGraphicsView *view)
{
    if (record.isEmpty() || quint8(record.at(0)) != TypeChangePage)
        return nullptr;
    auto *command = new CommandChangePage(scene, view);
    QDataStream stream(record);
    command->deserialize(stream, true);
    return command;
}

} // namespace Board
