/*
 * Lends out the current tool and the current drawing tool, and answers the questions about text,
 * selection and running operations with constants. Both tools stay owned by the view's smart
 * pointers, so callers get plain pointers that they must neither delete nor keep beyond a change
 * of tool.
 */
#include "zelgraphicsview.h"

#include "ZelPainterBase/boardtools.h"

// The out flag is left untouched, so a caller has to initialise it. ZelPainter's button handlers
// start theirs at false.
void ZelGraphicsView::setBoardToolNew(const BoardToolBase *, bool, bool *) {}

BoardToolBase *ZelGraphicsView::getBoardToolNew()
{
    // Null while no tool is set, which callers such as getCurrentTastType check.
    return m_boardTool.get();
}

BoardToolPen *ZelGraphicsView::getCurrentDrawTool()
{
    return m_currentDrawTool.get();
}

void ZelGraphicsView::setCurrentDrawTool(BoardToolPen *) {}
void ZelGraphicsView::setBoardUseType(BoardUseType) {}
void ZelGraphicsView::setHomewrokIsTeacher(bool) {}
void ZelGraphicsView::slotSwitchSelectAndViewMode() {}
void ZelGraphicsView::onFinishPaste() {}
void ZelGraphicsView::slotClearBoard() {}

void ZelGraphicsView::setShowMenuWhenInsertText(bool) {}
void ZelGraphicsView::insertText(QPoint) {}

bool ZelGraphicsView::drawText(const QString &)
{
    return false;
}

void ZelGraphicsView::removeUnfinishText() {}
void ZelGraphicsView::finishCurrentOperationText() {}
void ZelGraphicsView::clearOperation() {}

bool ZelGraphicsView::isOperating() const
{
    return false;
}

void ZelGraphicsView::clearSelectedItems() {}
void ZelGraphicsView::finishOperate(quint64) {}

bool ZelGraphicsView::isDownloadingPixmap()
{
    return false;
}

bool ZelGraphicsView::isShowClearPromt()
{
    return false;
}

bool ZelGraphicsView::isEmpty()
{
    return true;
}

void ZelGraphicsView::onGroupSwitched() {}
