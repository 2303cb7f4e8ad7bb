#include "turnpagehandler.h"

TurnPageHandler::TurnPageHandler(ZelGraphicsView *view, ZelGraphicsScene *)
    : m_view(view)
{}

TurnPageHandler::~TurnPageHandler() = default;

void TurnPageHandler::changeTotalPageNum(int, int, int) {}

void TurnPageHandler::reviseTotalPageCount(int, int, int) {}

void TurnPageHandler::changePreviewTotalPageNum(int) {}

double TurnPageHandler::getCurrentTargetPageIndex() const
{
    return m_currentPage;
}

QRectF TurnPageHandler::getCurrentPageRect() const
{
    return {};
}

bool TurnPageHandler::isTurnPageDisabled() const
{
    return false;
}

void TurnPageHandler::turnToPage(double, bool, bool) {}

void TurnPageHandler::stepTurnPageOnTimeout() {}

void TurnPageHandler::goFirstPage() {}

void TurnPageHandler::goLastPage() {}

void TurnPageHandler::goNextPage() {}

void TurnPageHandler::goPrevPage() {}

void TurnPageHandler::goCenterPage() {}
