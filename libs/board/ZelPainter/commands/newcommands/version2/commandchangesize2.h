#pragma once

#include "commands/newcommands/commandchangesize.h"

namespace Board {

/** The size command that boards send. */
class ZELPAINTER_EXPORT CommandChangeSize2 : public CommandChangeSize
{
public:
    CommandChangeSize2(ZelGraphicsScene *scene, ZelGraphicsView *view)
        : CommandChangeSize(scene, view, TypeChangeSize2, true)
    {}
};

} // namespace Board
