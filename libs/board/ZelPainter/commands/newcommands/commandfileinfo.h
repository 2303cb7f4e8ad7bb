/*
 * Declares a command whose only state of its own is one file description, filled by setFileInfo or
 * from a record, and read by doCommand and serialize.
 */
#pragma once

#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandredoundo.h"

namespace Board {

/** Tells the view which file the board shows. */
class ZELPAINTER_EXPORT CommandFileInfo : public CommandRedoUndo
{
public:
    CommandFileInfo(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void setFileInfo(const ZelPainterBase::MoleFileInfo &info) { m_info = info; }

    void doCommand() override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;

private:
    ZelPainterBase::MoleFileInfo m_info;
};

} // namespace Board
