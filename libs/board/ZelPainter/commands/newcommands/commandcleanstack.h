#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/** Tells the other boards to forget their steps, after a document was opened on a homework board. */
class ZELPAINTER_EXPORT CommandCleanStack : public CommandRedoUndo
{
public:
    CommandCleanStack(ZelGraphicsScene *scene, ZelGraphicsView *view)
        : CommandRedoUndo(scene, view)
    {
        m_type = TypeCleanStack;
    }
};

} // namespace Board
