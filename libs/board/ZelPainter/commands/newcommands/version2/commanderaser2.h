#pragma once

#include "commands/newcommands/commanderaser.h"

namespace Board {

/** The eraser with coordinates of half the size. */
class ZELPAINTER_EXPORT CommandEraser2 : public CommandEraser
{
public:
    CommandEraser2(ZelGraphicsScene *scene, ZelGraphicsView *view);

protected:
    void setPrecision(QDataStream &stream) const override;
};

} // namespace Board
