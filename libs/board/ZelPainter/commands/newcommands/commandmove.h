#pragma once

#include "commands/newcommands/commanddrag.h"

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

/** Moves items. Offsets count from the start of the drag, and the history applies each step. */
class ZELPAINTER_EXPORT CommandMove : public CommandDrag
{
public:
    CommandMove(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandMove() override;

    /** Leaves locked items out and takes up to maxItems. */
    void startMove(const QList<ZelXShape *> &items);
    void moveBy(double dx, double dy);

    void doCommand() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

protected:
    CommandMove(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion);

    bool isLocked(const ZelXShape *item) const override;
    void clearItems() override;
    int itemCount() const override { return m_positions.size(); }
    void writeItems(QDataStream &stream) const override;
    void readItems(QDataStream &stream, quint32 count) override;
    bool takeStep(const CommandDrag &step) override;

private:
    void addItem(ZelXShape *item, QPointF position);

    /** One for each item, in the same order. */
    QList<QPointer<ZelXShapeObj>> m_guards;
    QMap<ZelXUuid, MovePosition> m_positions;
};

} // namespace Board
