// Pages, keys and messages.

#include "LinkEngine/model.h"
#include "ZelBaseSupport/ZelNicknameMngr.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "ZelWidgets/qballoontip.h"
#include "zelxpainter.h"

#include <cmath>

namespace {

/** How far outside the board a name still counts as near. */
const int nameMargin = 590;

} // namespace

// Pages

bool ZelXPainter::canTurnPage()
{
    if (getPageNum() < 2)
        return false;
    // Tested before the classroom rule, which therefore does not touch the document editor.
    if (getBoardUseType() == UseDocumentEditor)
        return true;
    const QPointer<Model> model = Model::getInstance();
    const bool isLimited = model && getBoardType() == BoardClassroom && isOnline() &&
                           ClassroomConfig::limitStudentScrollBlackboard(model->getOrganization());
    // isLimited can be true just when there is a model, so the pointer is not null where it is
    // followed here.
    return !isLimited || model->isTeacherLike() || model->isGroupLeader();
}

void ZelXPainter::turnToPrevPage()
{
    // Steps by the height of the scene and asks canTurnPage() on the way. goPrevPage() and
    // goNextPage() step by the visible height and do not ask.
    turnToPageRequested(getCurrentTargetPageIndex() - pageStep(sceneRect().height()));
}

void ZelXPainter::turnToNextPage()
{
    turnToPageRequested(getCurrentTargetPageIndex() + pageStep(sceneRect().height()));
}

void ZelXPainter::turnToPageRequested(double pageIndex)
{
    if (canTurnPage())
        turnToPage(pageIndex, true, false);
}

double ZelXPainter::currentPageIndexRequested()
{
    return getCurrentTargetPageIndex();
}

/** The widget's size is a rounded one: what is less than a pixel off a whole page is meant as one. */
double ZelXPainter::pageStep(double visibleHeight)
{
    // Keeps the divisions below from meeting a zero. A result of 0 means that no step can be told,
    // and goNextPage() and goPrevPage() then stay where they are.
    if (size().isEmpty() || getPageHeight() <= 0)
        return 0;
    // The height of one widget pixel, measured in pages. With pages of 1600 by 900 and a widget
    // 800 wide it is about 0.0022. A visible height of 899 gives a step of 0.9989, which is nearer
    // to 1 than that and becomes 1. A height of 450 stays 0.5.
    const double pixel = double(getPageWidth()) / width() / getPageHeight();
    const double step = visibleHeight / getPageHeight();
    const double whole = std::round(step);
    // The test for at least 1 keeps a very low view from being rounded to a step of 0.
    return whole >= 1 && std::abs(step - whole) < pixel ? whole : step;
}

void ZelXPainter::goFirstPage()
{
    turnToPage(0, true, false);
}

void ZelXPainter::goLastPage()
{
    // Page indexes start at 0, so the last of three pages is 2.
    turnToPage(getPageNum() - 1, true, false);
}

void ZelXPainter::goNextPage()
{
    if (const double step = pageStep(visibleHeight()); step > 0)
        turnToPage(getCurrentTargetPageIndex() + step, true, false);
}

void ZelXPainter::goPrevPage()
{
    if (const double step = pageStep(visibleHeight()); step > 0)
        turnToPage(getCurrentTargetPageIndex() - step, true, false);
}

void ZelXPainter::goCenterPage()
{
    turnToPage(getPageNum() / 2.0, true, false);
}

void ZelXPainter::resetVisibleRect()
{
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    showHeight(state && state->regionAVisible() ? getPageHeight() : visibleHeight());
}

// Keys

void ZelXPainter::createActions()
{
    // A second call must not add the same keys again.
    if (m_hasActions)
        return;
    m_hasActions = true;
    addContentKeys();
    addLayerKeys();
    if (getBoardType() == BoardClassroom)
        addPageKeys(this);
}

void ZelXPainter::addClearAllShortcutKey()
{
    addKey(clearKey, this, SLOT(clearBoardAll()));
}

// Messages and names

QPointF ZelXPainter::getShowTipMaxPoint()
{
    const QBalloonTip *tip = getBalloonTip();
    return tip ? QPointF(tip->x() + tip->width(), tip->y() + tip->height()) : QPointF();
}

void ZelXPainter::showMessage(QString message)
{
    QBalloonTip *tip = getBalloonTip();
    if (message.isEmpty() || !tip)
        return;
    // Lets the mouse reach the board beneath the message.
    tip->setAttribute(Qt::WA_TransparentForMouseEvents);
    tip->setBalloonMessage(qtTrId("ID_zelgraphicsview_WhiteBoardTip") + message + QLatin1Char(' '), 0);
    if (getBoardType() == BoardClassroom) {
        const QPointer<Model> model = Model::getInstance();
        tip->setIsTabletClass(getBoardUseType() != UseDocumentEditor && model && model->isTabletClass());
    }
    tip->showBalloon();
}

void ZelXPainter::showNickName(ZelPainterBase::ZelXUuid id, QPoint pt)
{
    const QPointer<Model> model = Model::getInstance();
    // Users do not see a name at their own cursor.
    if (!m_showDrawingCursor || !isOperatorVisible() || id.userId() == getUid() || !model || !m_nicknames)
        return;
    // Just the height is tested. On a board 1000 high, names from -589 to 1589 are shown, and one
    // at 1590 is not.
    if (pt.y() <= -nameMargin || pt.y() >= height() + nameMargin)
        return;
    const QString name = model->getUserName(id.userId());
    if (!name.isEmpty())
        m_nicknames->showNickName(id, model->isTeacherLike(id.userId()), name, pt);
}

void ZelXPainter::hideNickName(ZelPainterBase::ZelXUuid id)
{
    // Does not ask whether names are switched on, so one shown earlier can still be taken away
    // after the switch.
    if (m_nicknames)
        m_nicknames->hideNickName(id);
}
