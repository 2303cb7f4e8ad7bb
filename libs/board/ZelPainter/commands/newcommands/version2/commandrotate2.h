#pragma once

#include "commands/newcommands/commandrotate.h"

namespace Board {

/** The rotate command that boards send. */
class ZELPAINTER_EXPORT CommandRotate2 : public CommandRotate
{
public:
    CommandRotate2(ZelGraphicsScene *scene, ZelGraphicsView *view)
        : CommandRotate(scene, view, TypeRotate2, true)
    {}
};

} // namespace Board
