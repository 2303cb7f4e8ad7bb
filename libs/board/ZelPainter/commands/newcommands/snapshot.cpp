#include "commands/newcommands/snapshot.h"

Snapshot::Snapshot(ZelGraphicsScene *, ZelGraphicsView *) {}
Snapshot::~Snapshot() = default;
void Snapshot::addCommand(Board::CommandHeader *) {}
void Snapshot::addCommandDraw(Board::CommandDraw *) {}
Board::CommandDraw *Snapshot::sendShape(ZelXShape *, bool)
{
    return nullptr;
}
void Snapshot::addShapeLibCommand(Board::CommandHeader *) {}
bool Snapshot::addRemoteCommand(const QByteArray &, bool)
{
    return false;
}
void Snapshot::undo() {}
void Snapshot::redo() {}
void Snapshot::clearAll() {}
void Snapshot::finishOperate(quint64) {}
void Snapshot::deletePretestCmd(const QString &) {}
Board::CommandHeader *Snapshot::getPretestCmd(const QString &) const
{
    return nullptr;
}
ZelXShape *Snapshot::findPretestData(const ZelXUuid &) const
{
    return nullptr;
}
bool Snapshot::isAwaitingEcho(const QString &) const
{
    return false;
}
void Snapshot::enterClassroomComplete() {}
void Snapshot::completeAll() {}
