#pragma once

#include "commands/newcommands/commandrotate.h"

namespace Board {

/**
 * The rotate command that boards send: single precision, and the items in every record. An item that somebody locks in
 * the middle of a turn is carried along by force, or the boards would end with different angles.
 */
class ZELPAINTER_EXPORT CommandRotate2 : public CommandRotate
{
public:
    CommandRotate2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    bool isValid() const override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

protected:
    bool mayRotate(const ZelXShape *item) const override;
};

} // namespace Board
