#pragma once

#include "commands/newcommands/commandmove.h"

namespace Board {

/**
 * The move command that boards send: single precision, and the items in every record. An item that somebody locks in
 * the middle of a drag is carried along by force, or the boards would end with different places.
 */
class ZELPAINTER_EXPORT CommandMove2 : public CommandMove
{
public:
    CommandMove2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

protected:
    bool mayMove(const ZelXShape *item) const override;
};

} // namespace Board
