#pragma once

#include "commands/newcommands/commandchangewidth.h"

namespace Board {

/** The record carries each item's own width, before and after, so that undo leaves the same on every board. */
class ZELPAINTER_EXPORT CommandChangeWidth2 : public CommandChangeWidth
{
public:
    CommandChangeWidth2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
};

} // namespace Board
