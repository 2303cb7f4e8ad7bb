#pragma once

#include "commands/newcommands/commandredoundo.h"

#include <QMap>

namespace Board {

/**
 * Puts items in the place of others, under the ids of these: how a recognised shape takes over a stroke. Always sent
 * ahead of a package that stays out of the undo history.
 */
class ZELPAINTER_EXPORT CommandReplaceItem : public CommandRedoUndo
{
public:
    CommandReplaceItem(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** The first replacement of an item counts. */
    void addReplacement(const ZelXUuid &replaced, const ZelXUuid &replacing);

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    bool skipHistory() const override { return true; }
    bool isSelected() const override { return true; }
    QList<ZelXShape *> getItems() const override;
    QVariant getItemState(ZelXShape *item) const override;
    void setItemState(ZelXShape *item, const QVariant &state) override;

private:
    void replace(ZelXShape *replaced, ZelXShape *replacing);

    QMap<ZelXUuid, ZelXUuid> m_replacements;
};

/**
 * Puts a new item in the place of a finished one, on all boards: it takes over the id and the undo step. In one
 * package, so that no board shows both or none.
 */
ZELPAINTER_EXPORT void replaceOnAllBoards(const ZelXShape *replaced, ZelXShape *replacing, ZelGraphicsView *view);

} // namespace Board
