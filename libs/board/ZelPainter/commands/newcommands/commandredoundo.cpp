#include "commands/newcommands/commandredoundo.h"

namespace Board {

CommandRedoUndo::CommandRedoUndo(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandHeader(0, 0, 0)
    , m_scene(scene)
{
    Q_UNUSED(view)
}

CommandRedoUndo::~CommandRedoUndo() = default;

bool CommandRedoUndo::isValid() const
{
    return false;
}

void CommandRedoUndo::prepareRedoUndo(bool undo)
{
    m_isUndo = undo;
}

void CommandRedoUndo::doCommand() {}

void CommandRedoUndo::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandHeader::deserialize(stream, isRealTime);
}

bool CommandRedoUndo::isSelected() const
{
    return false;
}

void CommandRedoUndo::showAuthorLabel() {}

void CommandRedoUndo::hideAuthorLabel() {}

bool CommandRedoUndo::hasLockedItem() const
{
    return false;
}

bool CommandRedoUndo::hasSizeLockedItem() const
{
    return false;
}

bool CommandRedoUndo::isOwnCommand() const
{
    return false;
}

} // namespace Board
