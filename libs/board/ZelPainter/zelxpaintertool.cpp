#include "zelxpaintertool.h"

ZelXPainterTool::ZelXPainterTool(const ZelXPainterTool &other)
    : QObject()
    , m_mode(other.m_mode)
    , m_lineParam(other.m_lineParam)
    , m_textParam(other.m_textParam)
    , m_eraserSize(other.m_eraserSize)
{}

void ZelXPainterTool::setEraseType(EraserType type)
{
    switch (type) {
    case EraserSmall:
        m_eraserSize = QSizeF(22, 33);
        break;
    case EraserMiddle:
        m_eraserSize = QSizeF(42, 63);
        break;
    case EraserLarge:
        m_eraserSize = QSizeF(64, 96);
        break;
    default:
        break;
    }
}

bool ZelXPainterTool::equal(const ZelXPainterTool &) const
{
    return false;
}
