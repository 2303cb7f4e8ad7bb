/*
 * Chooses an old-style command by the first two bytes of a record and lets it read its own fields.
 */
#include "commands/abstractcommand.h"

#include "commands/changepagecommand.h"

#include <QDataStream>

namespace Board {

QDataStream &operator<<(QDataStream &stream, const CommandTag &tag)
{
    return stream << tag.type << tag.category;
}

QDataStream &operator>>(QDataStream &stream, CommandTag &tag)
{
    return stream >> tag.type >> tag.category;
}

AbstractCommand::~AbstractCommand() = default;

AbstractCommand *createAbstractCommand(int type, quint8)
{
    return type == ChangePageCommand::recordTag.type ? new ChangePageCommand : nullptr;
}

AbstractCommand *parseAbstractCommand(const QByteArray &record)
{
    CommandTag tag;
    QDataStream stream(record);
    // Bytes that are missing read as 0, so an empty or one-byte record fails the category test
    // below.
    stream >> tag;
    if (tag.category != ChangePageCommand::recordTag.category)
        return nullptr;
    AbstractCommand *command = createAbstractCommand(tag.type);
    // The command gets the whole record, not the rest of the stream, because it reads the tag
    // again itself.
    if (command)
        command->deserialize(record);
    return command;
}

} // namespace Board
