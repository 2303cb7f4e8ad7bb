#include "commands/newcommands/commanddraw.h"

namespace Board {

CommandDraw::CommandDraw(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeDraw;
}

CommandDraw::~CommandDraw() = default;
void CommandDraw::drawPt(ShapeType, const ZelXTabletPoint &, bool) {}
void CommandDraw::appendPoint(const ZelXTabletPoint &) {}
void CommandDraw::setDrawingPoints(const QVector<ZelXTabletPoint> &) {}
void CommandDraw::setText(const QString &) {}
void CommandDraw::setPenTool(const BoardToolPen *) {}
void CommandDraw::feedPointToItem(const ZelXTabletPoint &) {}
QVector<ZelXTabletPoint> CommandDraw::getItemPoints(const ZelXTabletPoint &, int)
{
    return QVector<ZelXTabletPoint>();
}
bool CommandDraw::isUploadFinished() const
{
    return true;
}
void CommandDraw::updateItem(bool, bool) {}
QByteArray CommandDraw::serializeStart(ZelXShape *, quint8)
{
    return QByteArray();
}
QByteArray CommandDraw::serializeDrawing()
{
    return QByteArray();
}
QByteArray CommandDraw::serializeFinish()
{
    return QByteArray();
}
bool CommandDraw::isValid() const
{
    return m_item != nullptr;
}
void CommandDraw::doCommand() {}
void CommandDraw::merge(CommandHeader *, bool) {}
QByteArray CommandDraw::serialize()
{
    return CommandRedoUndo::serialize();
}
void CommandDraw::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
}
void CommandDraw::finish() {}

} // namespace Board
