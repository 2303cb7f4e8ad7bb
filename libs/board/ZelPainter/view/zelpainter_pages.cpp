/*
 * Turns the board's pages for the host, all by way of turnToPageRequested(), which demands the
 * right to draw. Page positions are fractions, so a step may be less than a page.
 */
#include "zelpainter.h"

#include "LinkEngine/model.h"
#include "zelgraphicsscene.h"

/** One page, or one screenful where the classroom shows the board at its own height. */
double ZelPainter::pageStep()
{
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    if (!state || state->regionAVisible() || size().isEmpty() || getPageHeight() <= 0)
        return 1.0;
    // If half a page is visible, the step is 0.5. The check above rules out a division by zero.
    return visibleHeight() / getPageHeight();
}

void ZelPainter::turnToFirstPage()
{
    turnToPageRequested(0.0);
}

void ZelPainter::turnToLastPage()
{
    // Pages count from 0: the last of 5 is 4.
    turnToPageRequested(getPageNum() - 1);
}

void ZelPainter::turnToPrevPage()
{
    turnToPageRequested(getCurrentTargetPageIndex() - pageStep());
}

void ZelPainter::turnToNextPage()
{
    turnToPageRequested(getCurrentTargetPageIndex() + pageStep());
}

void ZelPainter::turnToPageRequested(double pageIndex)
{
    if (getHasAuthority())
        turnToPage(pageIndex, true, true);
}

double ZelPainter::currentPageIndexRequested()
{
    return getCurrentTargetPageIndex();
}

void ZelPainter::undoRequested()
{
    // Goes straight to the scene's history, unlike slotUndo(), which serves an open text first.
    if (ZelGraphicsScene *scene = getScene())
        scene->undo();
}

void ZelPainter::redoRequested()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->redo();
}
