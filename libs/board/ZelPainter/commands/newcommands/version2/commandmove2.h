#pragma once

#include "commands/newcommands/commandmove.h"

namespace Board {

/** The move command that boards send. */
class ZELPAINTER_EXPORT CommandMove2 : public CommandMove
{
public:
    CommandMove2(ZelGraphicsScene *scene, ZelGraphicsView *view)
        : CommandMove(scene, view, TypeMove2, true)
    {}
};

} // namespace Board
