#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QVector>

namespace Board {

/**
 * Moves items through the layers. Only the new layers travel: each board goes back to the ones that it had itself. A
 * layer change has no second version.
 */
class ZELPAINTER_EXPORT CommandChangeZValue : public CommandRedoUndo
{
public:
    enum Mode { BringToTop = 0, SendToBottom = 1, OneUp = 2, OneDown = 3 };

    CommandChangeZValue(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** They keep their order among themselves. */
    void setItems(const QList<ZelXShape *> &items, int mode);

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

private:
    void addItem(ZelXShape *item, int layer);

    // One for each item, in the same order.
    QVector<int> m_oldLayers;
    QVector<int> m_newLayers;
};

} // namespace Board
