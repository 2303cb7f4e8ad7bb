#include "makeboard.h"

#include "pageframe.h"
#include "sketchsheet.h"

ZelPainterBase::ZelPainter *makeBoard(QWidget *parent)
{
    auto *board = new SketchSheet(parent, PageFrame::PageSize);
    board->setPainterEnable(true);
    return board;
}
