#pragma once

#include "commands/newcommands/commanddelete.h"

namespace Board {

/** Deletes items, and with the members of a catalogue shape their group. */
class ZELPAINTER_EXPORT CommandDelete2 : public CommandDelete
{
public:
    CommandDelete2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** At most maxItems. */
    void setItems(QList<ZelXShape *> items, bool pretest);

protected:
    void writeCount(QDataStream &stream, int count) const override;
    quint32 readCount(QDataStream &stream) const override;
    ZelXShape *selectable(ZelXShape *item) const override;
    void removed(ZelXShape *selectable) override;
    void restored(ZelXShape *item) override;
};

} // namespace Board
