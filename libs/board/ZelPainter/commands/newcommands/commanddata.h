#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/** Adds one whole item. Boards no longer make it; a received one has no item and is an empty step of the history. */
class ZELPAINTER_EXPORT CommandData : public CommandRedoUndo
{
public:
    CommandData(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void setItem(ZelXShape *item, bool pretest);

    bool isValid() const override;
    void doCommand() override;
    QByteArray serialize() override;

private:
    ZelXShape *m_item = nullptr;
};

} // namespace Board
