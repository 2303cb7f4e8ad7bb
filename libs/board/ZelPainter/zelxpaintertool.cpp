/*
 * Copies a tool's parameters and turns an eraser type into an eraser size.
 */
#include "zelxpaintertool.h"

#include "commands/newcommands/commanderaser.h"

ZelXPainterTool::ZelXPainterTool(const ZelXPainterTool &other)
    : QObject()
    , m_mode(other.m_mode)
    , m_lineParam(other.m_lineParam)
    , m_textParam(other.m_textParam)
    , m_eraserSize(other.m_eraserSize)
{}

void ZelXPainterTool::setEraseType(EraserType type)
{
    // A type outside this range leaves the eraser size as it was.
    if (type >= EraserSmall && type <= EraserLarge)
        m_eraserSize = Board::CommandEraser::sizeOf(type);
}

bool ZelXPainterTool::equal(const ZelXPainterTool &) const
{
    return false;
}
