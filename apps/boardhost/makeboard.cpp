#include "makeboard.h"

#include "pageframe.h"
#include "sketchsheet.h"

#include "zelpainter.h"

namespace {

ZelPainterBase::ZelPainter *makeWidget(QWidget *parent)
{
    const QSize page = PageFrame::PageSize;
    auto *board = new ZelPainter(parent, page.width(), page.height(), 50, ResizeFit, false, 1);
    board->setIsOnline(false);
    board->initName("bb", BoardClassroom, false);
    board->setPainterEnable(true);
    board->setCustomStyleSheet("{background:#2E3037;}");
    return board;
}

} // namespace

ZelPainterBase::ZelPainter *makeBoard(QWidget *parent)
{
    // The widget takes the sheet's place as soon as it draws strokes.
    if (qEnvironmentVariableIsSet("ZEL_BOARD_WIDGET"))
        return makeWidget(parent);
    auto *board = new SketchSheet(parent, PageFrame::PageSize);
    board->setPainterEnable(true);
    return board;
}
