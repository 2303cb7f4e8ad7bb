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
    void setItemState(ZelXShape *item, const QVariant &state) override;

private:
    void replace(ZelXShape *replaced, ZelXShape *replacing);

    QMap<ZelXUuid, ZelXUuid> m_replacements;
};

} // namespace Board
