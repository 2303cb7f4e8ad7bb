#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/**
 * Takes items off the board; undone, it puts the same objects back. Fully locked items stay where they are. This first
 * version of the record is read only; the second one is what boards write.
 */
class ZELPAINTER_EXPORT CommandDelete : public CommandRedoUndo
{
public:
    CommandDelete(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

protected:
    virtual void writeCount(QDataStream &stream, int count) const;
    virtual quint32 readCount(QDataStream &stream) const;
    /** What the selection knows of an item: itself, or the group it is part of. */
    virtual ZelXShape *selectable(ZelXShape *item) const;
    // Called once for each of these, and for each item that comes back.
    virtual void removed(ZelXShape *selectable);
    virtual void restored(ZelXShape *item);
};

} // namespace Board
