#include "commands/newcommands/commandfactory.h"

namespace Board {

CommandHeader *createCommand(int, ZelGraphicsScene *, ZelGraphicsView *, bool)
{
    return nullptr;
}

CommandHeader *parseCommand(const QByteArray &, bool, ZelGraphicsScene *, ZelGraphicsView *)
{
    return nullptr;
}

void deleteItemsByCommand(const QList<ZelXShape *> &, const QList<ZelXShape *> &, ZelGraphicsScene *, bool) {}

} // namespace Board
