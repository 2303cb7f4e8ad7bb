#pragma once

#include "commands/newcommands/commandredoundo.h"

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

/**
 * Turns items while the user drags the rotate button: one record at the start, one for each step, one at the end.
 * Angles count from the start of the drag, and the history applies each step. This first version of the record arrives
 * from older boards only.
 */
class ZELPAINTER_EXPORT CommandRotate : public CommandRedoUndo
{
public:
    CommandRotate(ZelGraphicsScene *scene, ZelGraphicsView *view);
    ~CommandRotate() override;

    /** Takes up to maxItems. Those with a locked size stay as they are. */
    void startRotate(const QList<ZelXShape *> &items);
    void rotateBy(double angle);

    bool isValid() const override;
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;
    void exchangeItem(ZelXShape *item, ZelXShape *successor) override;

protected:
    virtual bool mayRotate(const ZelXShape *item) const;
    void clearItems();
    /** Entries match by their position. False when there are others. */
    bool takeEndRotations(const CommandRotate &step);
    // In the precision of the stream.
    void writeRotations(QDataStream &stream) const;
    void readRotations(QDataStream &stream, quint32 count);

    /** Places and angles in single precision. */
    bool m_compact = false;
    QVector<ObjRotate> m_rotations;

private:
    double rounded(double value) const { return m_compact ? double(float(value)) : value; }
};

} // namespace Board
