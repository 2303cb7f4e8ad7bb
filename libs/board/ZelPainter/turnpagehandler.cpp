/*
 * Moves the view along the pages by setting its scene rectangle, at once or in timed steps. The go
 * slots ask mayNavigate and then call turnToPage, where setTargetPage limits the page and prepares
 * the tip; arrive ends the turn, directly or after the timer's steps. m_currentPage is where the
 * view stands and m_targetPage where a turn ends. Other boards are sent the target once, not the
 * steps.
 */
#include "turnpagehandler.h"

#include "LinkEngine/model.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "boardname.h"
#include "commands/changepagecommand.h"
#include "commands/newcommands/commandchangepage.h"
#include "labels/drawingcursormgr.h"
#include "labels/userlabelmgr.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QTimer>

#include <algorithm>
#include <cmath>

namespace {

// A tenth of a page every 20 ms, so a whole page takes ten steps or about 200 ms.
constexpr double StepPages = 0.1;
constexpr int StepInterval = 20;

} // namespace

TurnPageHandler::TurnPageHandler(ZelGraphicsView *view, ZelGraphicsScene *scene)
    : QObject(view)
    , m_scene(scene)
    , m_view(view)
{
    connect(scene, &ZelGraphicsScene::dataModified, view, &ZelGraphicsView::dataModified);
}

TurnPageHandler::~TurnPageHandler()
{
    if (m_stepTimer)
        m_stepTimer->deleteLater();
}

void TurnPageHandler::changeTotalPageNum(int width, int height, int count)
{
    if (!m_view->isEmpty()) {
        qCInfo(logBoard) << "fail to change total page num, view is not empty";
        return;
    }
    setLayout(count, width, height);
}

void TurnPageHandler::reviseTotalPageCount(int count, int width, int height)
{
    if (count != m_pageCount || width != m_pageWidth || height != m_pageHeight)
        qCInfo(logBoard) << "reviseTotalPageCount -- origin:" << m_pageCount << m_pageWidth << m_pageHeight
                         << "target:" << count << width << height;
    setLayout(count, width, height);
}

void TurnPageHandler::changePreviewTotalPageNum(int count)
{
    setLayout(count, m_pageWidth, m_pageHeight);
}

// The common end of the three ways to change the pages. Cutting 10 pages to 3 while page 7 is
// shown moves the board to page 2, as pages count from 0. The signals go out last, when size,
// count and position agree again.
void TurnPageHandler::setLayout(int count, int width, int height)
{
    const bool countChanged = count != m_pageCount;
    m_pageCount = count;
    m_pageWidth = width;
    m_pageHeight = height;
    // Multiplied as a double, since the product of two ints could overflow on a long board.
    if (m_scene)
        m_scene->setSceneRect(0, 0, width, double(height) * count);
    // The classroom's blackboard gets its usual pages back as soon as a document is read.
    const double lastPage = std::max(count - 1, 0);
    const bool isBeyond = m_currentPage > lastPage && !(m_scene && m_scene->isBlackBoardInClassroom());
    if (isBeyond) {
        // A timer still running would carry the board on towards the old target.
        if (m_stepTimer)
            m_stepTimer->stop();
        m_currentPage = lastPage;
    }
    m_view->setSceneRect(pageRect(m_currentPage));
    if (countChanged)
        emit pageCountChanged(count);
    if (isBeyond)
        emit currentPageChanged(m_currentPage);
}

double TurnPageHandler::rounded(double page)
{
    return std::round(page * 1000) / 1000;
}

double TurnPageHandler::getCurrentTargetPageIndex() const
{
    return isTurning() ? m_targetPage : m_currentPage;
}

QRectF TurnPageHandler::getCurrentPageRect() const
{
    return pageRect(m_currentPage);
}

// On the classroom's board the view keeps the height it has, which may differ from a page's, and
// the top is held back so that the view ends with the board: with 3 pages of 500 and a view of
// 700, page 2 starts at 800 instead of 1000.
QRectF TurnPageHandler::pageRect(double page) const
{
    const QRectF board = m_scene ? m_scene->sceneRect() : QRectF();
    double top = board.top() + page * m_pageHeight;
    double height = m_pageHeight;
    if (m_scene && m_scene->getBoardType() == BoardClassroom) {
        height = m_view->sceneRect().height();
        top = std::min(top, board.bottom() - height);
    }
    return {board.left(), top, double(m_pageWidth), height};
}

bool TurnPageHandler::isTurnPageDisabled() const
{
    if (!m_scene || m_scene->isTeacher())
        return false;
    const QPointer<Model> model = Model::getInstance();
    if (!model || model->isGroupLeader())
        return false;
    return m_scene->getBoardType() == BoardClassroom &&
           ClassroomConfig::limitStudentScrollBlackboard(model->getOrganization());
}

void TurnPageHandler::turnToPage(double page, bool send, bool animate)
{
    // A NaN would pass both comparisons in setTargetPage and become the current page.
    if (!std::isfinite(page)) {
        qCWarning(logBoard) << "no such page:" << page;
        return;
    }
    // A running turn is finished first, so that the new distance is measured from a settled page.
    if (isTurning())
        arrive();

    const bool moved = setTargetPage(page);
    if (moved) {
        emit pageLeft();
        const double distance = m_targetPage - m_currentPage;
        // Steps are used up to a distance of one page: from 4 to 5 the board glides, from 4 to 9
        // it jumps.
        if (animate && std::abs(distance) <= 1.0)
            startSteps(distance > 0 ? StepPages : -StepPages);
        else
            arrive();
    }
    // This also happens without a move. By now m_targetPage is limited to the existing pages.
    if (send && m_scene && m_scene->isChannelOpen())
        sendTurn();
    if (moved && m_view->getUserLabelMgr())
        m_view->getUserLabelMgr()->hideVisibleLabels();
    if (moved && m_view->getDrawingCursorMgr())
        m_view->getDrawingCursorMgr()->hideAllCursors();
}

/** Says whether there is a way to go. */
bool TurnPageHandler::setTargetPage(double page)
{
    m_tip.clear();
    const double lastPage = std::max(m_pageCount - 1, 0);
    if (page <= 0) {
        page = 0;
        m_tip = qtTrId("ID_turnpagehandler_FirstPage");
    } else if (page >= lastPage) {
        page = lastPage;
        m_tip = qtTrId("ID_turnpagehandler_LastPage");
    }
    m_targetPage = page;
    // Exact equality works because arrive copies the target unchanged. The tip for the first or
    // last page is seen only here, when the board already stands there; otherwise the text below
    // replaces it. The signal tells listeners which page a request beyond the end came to.
    if (m_currentPage == page) {
        if (m_pageCount > 1)
            showTip();
        emit currentPageChanged(page);
        return false;
    }
    // Pages count from 0 but are shown from 1: page 1.5 reads 2.5.
    m_tip = qtTrId("ID_turnpagehandler_PageParamterOfParamter").arg(page + 1, 0, 'f', 1).arg(m_pageCount);
    return true;
}

bool TurnPageHandler::isTurning() const
{
    return m_stepTimer && m_stepTimer->isActive();
}

void TurnPageHandler::startSteps(double step)
{
    m_step = step;
    if (!m_stepTimer) {
        m_stepTimer = new QTimer(this);
        connect(m_stepTimer, &QTimer::timeout, this, &TurnPageHandler::stepTurnPageOnTimeout);
    }
    m_stepTimer->start(StepInterval);
    m_sinceStep.start();
}

/** Where pages take long to paint, it makes fewer and longer steps. */
void TurnPageHandler::stepTurnPageOnTimeout()
{
    // After 65 ms this gives 3 steps, or 0.3 pages; after 5 ms it is still one.
    const int steps = std::max(qRound(double(m_sinceStep.restart()) / StepInterval), 1);
    const double page = m_currentPage + steps * m_step;
    if ((m_step > 0 && page >= m_targetPage) || (m_step < 0 && page <= m_targetPage)) {
        arrive();
        return;
    }
    m_currentPage = page;
    m_view->setSceneRect(pageRect(page));
}

/** Ends the turn. The target is taken as it is: adding the distance to the current page can miss it by a rounding. */
void TurnPageHandler::arrive()
{
    // Stopped before the signal, so that a listener who asks for the target no longer finds a turn
    // running.
    if (m_stepTimer)
        m_stepTimer->stop();
    m_currentPage = m_targetPage;
    m_view->setSceneRect(pageRect(m_currentPage));
    emit currentPageChanged(m_targetPage);
    showTip();
}

void TurnPageHandler::showTip()
{
    if (!m_tip.isEmpty())
        m_view->showMessage(m_tip);
}

/** Older boards understand only the first record. */
void TurnPageHandler::sendTurn()
{
    Board::ChangePageCommand oldCommand;
    oldCommand.setDeviceCode(m_view->getDeviceCode());
    oldCommand.setPage(m_targetPage);
    QByteArray oldRecord;
    oldCommand.serialize(oldRecord);
    m_scene->cacheFootpath(oldRecord);

    Board::CommandChangePage command(m_scene, m_view);
    command.setPage(m_targetPage);
    m_scene->cacheFootpath(command.serialize());
    if (BoardPlayer *player = m_scene->getBoardPlayer())
        player->noteOwnTurn();
    qCInfo(logBoard) << "turn to page: " << m_targetPage;
}

bool TurnPageHandler::mayNavigate(int neededPages) const
{
    if (!m_scene)
        return false;
    // A preview needs neither authority nor a number of pages, but it too passes through
    // isTurnPageDisabled.
    const bool preview = BoardName::isPreview(m_scene->getName());
    if (!preview && (!m_scene->getHasAuthority() || m_pageCount < neededPages))
        return false;
    if (isTurnPageDisabled()) {
        qCInfo(logBoard) << "limit student turn page";
        return false;
    }
    return true;
}

void TurnPageHandler::goFirstPage()
{
    if (mayNavigate(1))
        turnToPage(0.0, true, m_currentPage <= 1.0);
}

void TurnPageHandler::goLastPage()
{
    if (mayNavigate(1))
        turnToPage(m_pageCount - 1, true, m_currentPage >= m_pageCount - 2);
}

// Counts from the target, so a second press during a turn to page 3 leads to 4. Rounding comes
// before floor: a board left at 2.9999999 counts as 3 and goes to 4, where floor alone would lead
// to 3. From 2.3 it goes to 3.
void TurnPageHandler::goNextPage()
{
    if (mayNavigate(2))
        turnToPage(std::floor(rounded(getCurrentTargetPageIndex())) + 1, true, true);
}

void TurnPageHandler::goPrevPage()
{
    if (mayNavigate(2))
        turnToPage(std::ceil(rounded(getCurrentTargetPageIndex())) - 1, true, true);
}

void TurnPageHandler::goCenterPage()
{
    // Whole division: 5 pages give index 2, and so do 4.
    if (mayNavigate(1))
        turnToPage(m_pageCount / 2, true, false);
}
