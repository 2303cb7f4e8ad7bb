#pragma once

#include "commands/newcommands/commandchangecolor.h"

namespace Board {

/** The record carries the colours before as well, so that undo leaves the same on every board. */
template <typename Colour>
class ColorCommand2 : public ColorCommand<Colour>
{
public:
    ColorCommand2(ZelGraphicsScene *scene, ZelGraphicsView *view);

    /** Takes up to maxItems. A member of a package is sent ahead and applied by the package. */
    void setItems(const QList<ZelXShape *> &items, const QColor &colour, bool packageMember);

    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
};

using CommandChangeColor2 = ColorCommand2<LineColour>;
using CommandChangeFillColor2 = ColorCommand2<FillColour>;

} // namespace Board
