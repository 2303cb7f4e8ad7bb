#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandredoundo.h"

#include <QVector>

namespace Board {

/** What a width command sets together. For a text the width is the size of its letters. */
struct LineStyleData
{
    int width = 0;
    QVector<double> dashPattern;
};

/**
 * Gives items another line width or line style. This first version of the record carries one width for all items and
 * doesn't say how they were before: undo brings back what they had on this board when the record arrived. Boards read
 * it, and write the second version.
 */
class ZELPAINTER_EXPORT CommandChangeWidth : public CommandRedoUndo
{
public:
    CommandChangeWidth(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void setItemsLineWidth(const QList<ZelXShape *> &items, int width);
    void setItemsLineStyle(const QList<ZelXShape *> &items, LineStyle style);

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

protected:
    void clearItems();
    void addItem(ZelXShape *item, const LineStyleData &oldValue, const LineStyleData &newValue);

    // One for each item, in the same order.
    QList<LineStyleData> m_oldValues;
    QList<LineStyleData> m_newValues;
};

} // namespace Board
