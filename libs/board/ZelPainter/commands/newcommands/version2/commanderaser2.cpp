/*
 * Switches the stream to single precision, so that each floating-point value takes 4 bytes instead
 * of 8.
 */
#include "commands/newcommands/version2/commanderaser2.h"

#include <QDataStream>

namespace Board {

CommandEraser2::CommandEraser2(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandEraser(scene, view)
{
    m_type = TypeEraser2;
}

void CommandEraser2::setPrecision(QDataStream &stream) const
{
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
}

} // namespace Board
