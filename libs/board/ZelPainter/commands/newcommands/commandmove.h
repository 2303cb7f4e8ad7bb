#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QMap>
#include <QPointF>

class ZelXShapeObj;

namespace Board {

/** Where a move takes an item from and to: the top left corner of its unrotated box, in scene units. */
struct MovePosition
{
    QPointF start;
    QPointF end;
};

/**
 * Moves items while the user drags them: one record at the start, one for each step, one at the end. Offsets count from
 * the start of the drag, and the history applies each step. This first version of the record arrives from older boards
 * only.
 */
class ZELPAINTER_EXPORT CommandMove : public CommandRedoUndo
{
public:
    CommandMove(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandMove() override;

    /** Leaves locked items out and takes up to maxItems. */
    void startMove(const QList<ZelXShape *> &items);
    void moveBy(double dx, double dy);

    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

protected:
    virtual bool mayMove(const ZelXShape *item) const;
    void clearItems();
    void takeEndPositions(const CommandMove &step);
    // In the precision of the stream.
    void writePositions(QDataStream &stream) const;
    void readPositions(QDataStream &stream, quint32 count);

    QMap<ZelXUuid, MovePosition> m_positions;

private:
    void addItem(ZelXShape *item, QPointF position);

    /** One for each item, in the same order. */
    QList<QPointer<ZelXShapeObj>> m_guards;
};

} // namespace Board
