#pragma once

#include "commands/newcommands/commandchangetext.h"

namespace Board {

/**
 * The text command that boards send. A text that somebody locks while it is written is carried along by force, or the
 * last letters would be missing on the other boards.
 */
class ZELPAINTER_EXPORT CommandChangeText2 : public CommandChangeText
{
public:
    CommandChangeText2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
};

} // namespace Board
