#include "commands/newcommands/commandfactory.h"

#include "commands/newcommands/actioncounter.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandseek.h"
#include "zelgraphicsview.h"

#include <QDataStream>

namespace Board {

CommandHeader *createCommand(int type, ZelGraphicsScene *scene, ZelGraphicsView *view, bool newActionId)
{
    if (newActionId)
        CommandHeader::newActionId(0, 0);
    if (!scene || !view)
        return nullptr;

    // One row for each class; codes without a row are not known.
    switch (type) {
    case TypeDraw:
        return new CommandDraw(scene, view);
    case TypeSeek:
        return new CommandSeek(view->getUid(), view->getGroupId(), view->getDeviceCode());
    default:
        return nullptr;
    }
}

CommandHeader *parseCommand(const QByteArray &record, bool isRealTime, ZelGraphicsScene *scene, ZelGraphicsView *view)
{
    if (record.isEmpty())
        return nullptr;
    CommandHeader *command = createCommand(quint8(record.at(0)), scene, view, false);
    if (command) {
        QDataStream stream(record);
        command->deserialize(stream, isRealTime);
    }
    return command;
}

void deleteItemsByCommand(const QList<ZelXShape *> &, const QList<ZelXShape *> &, ZelGraphicsScene *, bool) {}

} // namespace Board
