#pragma once

#include "commands/newcommands/commandchangesize.h"

namespace Board {

/**
 * The size command that boards send: single precision, and the items in every record. An item that somebody locks in
 * the middle of a drag is carried along by force, or the boards would end with different sizes.
 */
class ZELPAINTER_EXPORT CommandChangeSize2 : public CommandChangeSize
{
public:
    CommandChangeSize2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    bool isValid() const override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

protected:
    bool mayResize(const ZelXShape *item) const override;
};

} // namespace Board
