#pragma once

#include "commands/newcommands/commandredoundo.h"

class ZelXPixmap;

namespace Board {

/**
 * Carries the picture behind every item to the other boards, or its removal. The scene sends it directly; a board that
 * receives it changes its background while it reads the record, so read each record once. It cannot be undone.
 */
class ZELPAINTER_EXPORT CommandSkinImage : public CommandRedoUndo
{
public:
    CommandSkinImage(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void setSkinItem(ZelXPixmap *skin) { m_skin = skin; }

    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

private:
    ZelXPixmap *m_skin = nullptr;
};

} // namespace Board
