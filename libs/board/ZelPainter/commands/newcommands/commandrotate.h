#pragma once

#include "commands/newcommands/commanddrag.h"

#include <QPointF>
#include <QVector>

namespace Board {

/** How a turn changes one item: its place and its angle in degrees, which goes on counting past a full turn. */
struct ObjRotate
{
    ZelXUuid id;
    /** Null when the board has no such item. The entry keeps its place all the same. */
    ZelXShape *item = nullptr;
    /** False for wild numbers in a record: they have no effect. */
    bool isUsable = true;
    QPointF startPosition;
    double startRotation = 0;
    QPointF endPosition;
    double endRotation = 0;
};

/** Turns items. Angles count from the start of the drag, and the history applies each step. */
class ZELPAINTER_EXPORT CommandRotate : public CommandDrag
{
public:
    CommandRotate(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandRotate() override;

    /** Takes up to maxItems. Those with a locked size stay as they are. */
    void startRotate(const QList<ZelXShape *> &items);
    void rotateBy(double angle);

    void doCommand() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;
    void exchangeItem(ZelXShape *item, ZelXShape *successor) override;

protected:
    CommandRotate(ZelGraphicsScene *scene, ZelGraphicsView *view, CommandType type, bool isSecondVersion);

    bool isLocked(const ZelXShape *item) const override;
    void clearItems() override;
    int itemCount() const override { return m_rotations.size(); }
    void writeItems(QDataStream &stream) const override;
    void readItems(QDataStream &stream, quint32 count) override;
    /** Entries match by their position. */
    bool takeStep(const CommandDrag &step) override;

private:
    double rounded(double value) const { return m_compact ? double(float(value)) : value; }

    QVector<ObjRotate> m_rotations;
};

} // namespace Board
