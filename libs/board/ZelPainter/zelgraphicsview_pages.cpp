/*
 * Answers the paging questions with constants: the page count, size and indexes are 0, no point
 * lies in the scene rectangle, and turning is not reported as disabled. The methods that would
 * turn pages or change ratios have empty bodies and keep nothing. A caller must therefore not
 * divide by the page width or height without checking for 0 first.
 */
#include "zelgraphicsview.h"

int ZelGraphicsView::getPageNum()
{
    return 0;
}

int ZelGraphicsView::getPageWidth()
{
    return 0;
}

int ZelGraphicsView::getPageHeight()
{
    return 0;
}

double ZelGraphicsView::getCurrentPageIndex()
{
    return 0;
}

double ZelGraphicsView::getCurrentTargetPageIndex()
{
    return 0;
}

void ZelGraphicsView::turnToPage(double, bool, bool) {}
void ZelGraphicsView::changeTotalPageCount(int, int, int) {}
void ZelGraphicsView::reviseTotalPageCount(int, int, int) {}
void ZelGraphicsView::changePreviewTotalPageNum(int) {}

bool ZelGraphicsView::turnPageDisabled()
{
    return false;
}

void ZelGraphicsView::gotoNextStep() {}
void ZelGraphicsView::gotoPrevStep() {}
void ZelGraphicsView::sendCurrentPosition() {}
void ZelGraphicsView::updateCurrentPage() {}

int ZelGraphicsView::getValidScenePageNumber()
{
    return 0;
}

bool ZelGraphicsView::isInSceneRect(double, int) const
{
    return false;
}

void ZelGraphicsView::setWatchSize(QSizeF) {}
void ZelGraphicsView::changeNormalizeFactor(double, double) {}
void ZelGraphicsView::setRatio(double) {}
void ZelGraphicsView::resetRatio() {}
void ZelGraphicsView::resetVisibleRect() {}
