#pragma once

#include "commands/newcommands/commandredoundo.h"
#include "zelx/zelxshape.h"

namespace Board {

// The two colours of an item, as the colour commands see them. Texts keep theirs in the line colour.
struct LineColour
{
    static constexpr CommandType type = TypeChangeColor;
    static constexpr CommandType type2 = TypeChangeColor2;
    static ZelXColor get(const ZelXShape *item) { return item->getLineXColor(); }
    static void set(ZelXShape *item, const ZelXColor &colour) { item->setLineColor(colour); }
};
struct FillColour
{
    static constexpr CommandType type = TypeChangeFillColor;
    static constexpr CommandType type2 = TypeChangeFillColor2;
    static ZelXColor get(const ZelXShape *item) { return item->getFillXColor(); }
    static void set(ZelXShape *item, const ZelXColor &colour) { item->setFillColor(colour); }
};

/**
 * Gives items another colour. This first version of the record doesn't carry the colours before: undo brings back those
 * that the items had on this board when the record arrived. Boards read it, and write the second version.
 */
template <typename Colour>
class ColorCommand : public CommandRedoUndo
{
public:
    ColorCommand(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void setItems(const QList<ZelXShape *> &items, const QColor &colour);

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

protected:
    void clearItems();
    void addItem(ZelXShape *item, const ZelXColor &oldColour);

    ZelXColor m_newColour;
    /** One for each item, in the same order. */
    QList<ZelXColor> m_oldColours;
};

using CommandChangeColor = ColorCommand<LineColour>;
using CommandChangeFillColor = ColorCommand<FillColour>;

} // namespace Board
