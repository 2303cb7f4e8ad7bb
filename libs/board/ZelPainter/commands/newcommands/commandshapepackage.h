#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QMap>

class ZelXShapeGroup;

namespace Board {

/**
 * One operation on a catalogue shape: its insertion, or a drag of a corner or a turn, which grows step by step. For
 * each step the shape kit draws the items anew and sends them ahead. An insertion puts them on the board. A change only
 * takes their look: the items on the board stay, with their layer, their locks and all that others do to them
 * meanwhile.
 */
class ZELPAINTER_EXPORT CommandShapePackage : public CommandRedoUndo
{
public:
    CommandShapePackage(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** Takes over a later step, which doCommand applies. False when it belongs to something else. */
    bool takeStep(const CommandShapePackage &step);

    QStringList getMemberKeys() const override;
    void addMember(CommandHeader *member) override;
    /** Only an insertion applies its members. */
    QList<CommandHeader *> getMembers() const override;

    QList<ZelXShape *> getItems() const override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

    bool isValid() const override;
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;

private:
    void insertShape(const QList<CommandHeader *> &members);
    void startChange();
    void changeShape(const QList<CommandHeader *> &members);
    ZelXShape *findItem(const ZelXShape *drawn) const;

    ZelXUuid m_itemId;
    QVector<ZelCmdActionId> m_memberIds;
    /** Those that are still to be applied, in the order in which the kit made them. */
    QList<QPointer<CommandHeader>> m_members;
    /** Null when a change has found no shape, or a locked one. Then it does nothing to its end. */
    QPointer<ZelXShapeGroup> m_group;
    // Of a change: the items before the first step and after the last.
    EarlierState m_before;
    EarlierState m_after;
};

} // namespace Board
