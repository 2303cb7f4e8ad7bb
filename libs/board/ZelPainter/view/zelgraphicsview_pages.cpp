/*
 * Turns the pages of the board and scales them to the widget. Page counts, sizes and positions
 * come from m_pageHandler, which most methods use unchecked, so it must be set before they are
 * called. Lines and knob steps compute a target and go through turnToPage, while single steps are
 * played as wheel events. All scaling ends in applyScale, which keeps m_xScale and m_yScale equal
 * to the view's transform, and the methods here that scale emit matrixChanged afterwards.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "boardname.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QScrollBar>
#include <QWheelEvent>

#include <cmath>

namespace {
// Page positions are fractional: one line down from 2.0 leads to 2.1.
constexpr double LinePages = 0.1;
/** What a knob turns in one step. */
constexpr double KnobPages = 0.1;
} // namespace

int ZelGraphicsView::getPageNum()
{
    return m_pageHandler->getPageCount();
}

int ZelGraphicsView::getPageWidth()
{
    return m_pageHandler->getPageWidth();
}

int ZelGraphicsView::getPageHeight()
{
    return m_pageHandler->getPageHeight();
}

double ZelGraphicsView::getCurrentPageIndex()
{
    return m_pageHandler->getCurrentPage();
}

double ZelGraphicsView::getCurrentTargetPageIndex()
{
    return m_pageHandler->getCurrentTargetPageIndex();
}

void ZelGraphicsView::turnToPage(double pageIndex, bool isSend, bool useAnimate)
{
    m_pageHandler->turnToPage(pageIndex, isSend, useAnimate);
    if (SelectedManager *selected = selectedManager())
        selected->refreshRubberBand();
}

void ZelGraphicsView::changeTotalPageCount(int width, int height, int pageNum)
{
    m_pageHandler->changeTotalPageNum(width, height, pageNum);
}

void ZelGraphicsView::reviseTotalPageCount(int pageNum, int pageWidth, int pageHeight)
{
    m_pageHandler->reviseTotalPageCount(pageNum, pageWidth, pageHeight);
}

void ZelGraphicsView::changePreviewTotalPageNum(int count)
{
    if (m_pageHandler)
        m_pageHandler->changePreviewTotalPageNum(count);
}

bool ZelGraphicsView::turnPageDisabled()
{
    return m_pageHandler->isTurnPageDisabled();
}

void ZelGraphicsView::turnToPrevLine()
{
    turnLines(-LinePages);
}

void ZelGraphicsView::turnToNextLine()
{
    turnLines(LinePages);
}

void ZelGraphicsView::turnLines(double pages)
{
    if (!getHasAuthority())
        return;
    // Turning the board of a save dialog stays local and is not sent.
    const bool isSent = !BoardName::isSaveDialog(getName());
    turnToPage(TurnPageHandler::rounded(getCurrentTargetPageIndex() + pages), isSent, false);
}

void ZelGraphicsView::slotKnobLeft()
{
    // Turning the knob left raises the page index, turning it right lowers it.
    turnByKnob(KnobPages);
}

void ZelGraphicsView::slotKnobRight()
{
    turnByKnob(-KnobPages);
}

void ZelGraphicsView::turnByKnob(double pages)
{
    const ZelGraphicsScene *scene = getScene();
    // With a single page there is nothing to turn to.
    if (!scene || !scene->isCanScroll() || getPageNum() == 1)
        return;
    if (turnPageDisabled()) {
        qCInfo(logInput) << "limit student scroll Blackboard";
        return;
    }
    if (!getHasAuthority())
        return;
    // Added to the target and not to the current page, so a step taken while an animated turn is
    // running counts from where that turn will end.
    const double target = TurnPageHandler::rounded(getCurrentTargetPageIndex() + pages);
    turnToPage(target, true, true);
    qCInfo(logInput) << "turn to page: " << target;
}

/** Steps go through the wheel handler, so that all its guards hold for them. */
void ZelGraphicsView::stepByWheel(int angle)
{
    const QPoint centre = rect().center();
    // Only the vertical angle is filled in, with no buttons or modifiers, so it looks like a plain
    // wheel turn over the middle of the view. One step is 120, and the negative angle of
    // gotoNextStep stands for scrolling down.
    QWheelEvent event(centre, mapToGlobal(centre), QPoint(), QPoint(0, angle), Qt::NoButton, Qt::NoModifier,
                      Qt::ScrollEnd, false);
    wheelEvent(&event);
}

void ZelGraphicsView::gotoNextStep()
{
    stepByWheel(-QWheelEvent::DefaultDeltasPerStep);
}

void ZelGraphicsView::gotoPrevStep()
{
    stepByWheel(QWheelEvent::DefaultDeltasPerStep);
}

void ZelGraphicsView::sendCurrentPosition()
{
    if (m_pageHandler)
        m_pageHandler->turnToPage(getCurrentTargetPageIndex(), true, false);
}

void ZelGraphicsView::updateCurrentPage()
{
    updateScene({m_pageHandler->getCurrentPageRect()});
}

/** The pages down to the lowest item. An empty board has one. */
int ZelGraphicsView::getValidScenePageNumber()
{
    const ZelGraphicsScene *scene = getScene();
    const int pageHeight = getPageHeight();
    // 0 means that the number cannot be told yet, and it also avoids dividing by a page height of
    // 0.
    if (!scene || pageHeight <= 0 || getPageNum() <= 0)
        return 0;
    const QRectF board = scene->sceneRect();
    // Items reaching below the board do not add pages.
    const double bottom = std::min(scene->itemsBoundingRect().bottom(), board.bottom());
    const int contentHeight = std::max(int(bottom - board.top()), pageHeight);
    // With pages 600 high and the lowest item ending at 1300, 1300 / 600 is about 2.17, which
    // gives 3 pages.
    return int(std::ceil(double(contentHeight) / pageHeight));
}

/** Whether the current page shows any of the band. */
bool ZelGraphicsView::isInSceneRect(double y, int height) const
{
    const QRectF page = sceneRect();
    const auto contains = [&page](double line) { return line >= page.top() && line <= page.bottom(); };
    // The last test catches a band taller than the page, with both ends outside: on a page from
    // 600 to 1200, a band from 500 to 1400 is visible although neither end is.
    return contains(y) || contains(y + height) || (y < page.top() && y + height > page.bottom());
}

void ZelGraphicsView::setWatchSize(QSizeF size)
{
    setSceneRect(QRectF(QPointF(), size));
}

void ZelGraphicsView::changeNormalizeFactor(double x, double y)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->changeNormalizeFactor(x, y);
}

void ZelGraphicsView::setRatio(double ratio)
{
    // A zero or non-finite scale could not be inverted, and mapping from the widget to the scene
    // depends on that.
    if (m_resizeMode != ResizePages || !std::isfinite(ratio) || ratio <= 0)
        return;
    applyScale(ratio, ratio);
    // Scaling changes the ranges of the scroll bars, so they return to the start only after it.
    horizontalScrollBar()->setValue(horizontalScrollBar()->minimum());
    verticalScrollBar()->setValue(verticalScrollBar()->minimum());
    emit matrixChanged();
}

void ZelGraphicsView::resetRatio()
{
    if (m_resizeMode == ResizeFit && fitScale(sceneRect().size()))
        emit matrixChanged();
}

/** What the widget shows of the board when circles are to stay round. */
double ZelGraphicsView::visibleHeight()
{
    // A page 1200 wide in a widget of 600 by 400 gives 800, which makes both scales 0.5. The 0 for
    // a widget without width makes fitScale refuse later.
    return width() > 0 ? double(getPageWidth()) * height() / width() : 0.0;
}

void ZelGraphicsView::resetVisibleRect()
{
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    // Without a classroom state the full page height is shown, stretched if need be, just as when
    // region A is visible.
    showHeight(!state || state->regionAVisible() ? getPageHeight() : visibleHeight());
}

/** Shows as much of the board, from where the view is. */
void ZelGraphicsView::showHeight(double height)
{
    QRectF page = sceneRect();
    page.setHeight(height);
    // Tested before the scene rectangle is set, so a refused size leaves the view unchanged.
    if (!fitScale(page.size()))
        return;
    setSceneRect(page);
    emit matrixChanged();
    setProgressBarPos();
}

/** Stretches an area over the whole widget. False while either has no size. */
bool ZelGraphicsView::fitScale(QSizeF area)
{
    if (size().isEmpty() || area.isEmpty())
        return false;
    applyScale(width() / area.width(), height() / area.height());
    return true;
}

void ZelGraphicsView::applyScale(double x, double y)
{
    m_xScale = x;
    m_yScale = y;
    setTransform(QTransform::fromScale(x, y));
}
