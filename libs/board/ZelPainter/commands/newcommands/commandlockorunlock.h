#pragma once

#include "commands/newcommands/commandredoundo.h"

namespace Board {

/** Locks items or unlocks them. The undo history passes over it. */
class ZELPAINTER_EXPORT CommandLockOrUnlock : public CommandRedoUndo
{
public:
    CommandLockOrUnlock(ZelGraphicsScene *scene, ZelGraphicsView *view);

    // Unlocking always takes both kinds of lock away.
    void setLockAll(const QList<ZelXShape *> &items, bool lock);
    void setLockSize(const QList<ZelXShape *> &items, bool lock);

    /** Locked items take a new lock too. */
    void prepareRedoUndo(bool undo) override;
    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

private:
    void arm(const QList<ZelXShape *> &items, quint32 lockFlag);
    void addItem(ZelXShape *item, quint32 newFlags);

    // One word for each item, in the same order.
    QList<quint32> m_oldFlags;
    QList<quint32> m_newFlags;
};

} // namespace Board
