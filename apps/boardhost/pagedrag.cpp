/*
 * Turns drags with the left button on a board's viewport into page positions, through an event
 * filter that lets every event pass on. A press notes the pointer and the page, and moves go to
 * follow(), which decides once whether the drag is upright and then turns the page. The release
 * ends it.
 */
#include "pagedrag.h"

#include "ZelPainterBase/painterinterface.h"

#include <QApplication>
#include <QMouseEvent>

PageDrag::PageDrag(ZelPainterBase::ZelPainter *board)
    : QObject(board)
    , m_board(board)
{
    board->viewport()->installEventFilter(this);
}

bool PageDrag::eventFilter(QObject *, QEvent *event)
{
    // The sheet still sends events when the board is half gone.
    if (!dynamic_cast<QMouseEvent *>(event))
        return false;
    // A change of the tool in the middle of a drag ends the drag.
    if (m_board->getPaintMode() != ZelPainterBase::ModeView) {
        m_stage = Idle;
        return false;
    }
    // The second press of a quick pair arrives as a double click, and a drag may start with it,
    // too.
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) {
        const auto *press = static_cast<QMouseEvent *>(event);
        const bool starts = press->button() == Qt::LeftButton && m_board->getHasAuthority() && m_board->canTurnPage();
        m_stage = starts ? Pressed : Idle;
        m_start = press->pos();
        m_startPage = m_board->getCurrentTargetPageIndex();
    } else if (event->type() == QEvent::MouseMove && m_stage != Idle) {
        follow(static_cast<QMouseEvent *>(event)->pos() - m_start);
    } else if (event->type() == QEvent::MouseButtonRelease) {
        m_stage = Idle;
    }
    return false;
}

void PageDrag::follow(QPoint way)
{
    if (m_stage == Pressed) {
        if (way.manhattanLength() < QApplication::startDragDistance())
            return;
        // A swipe to the side turns pages, which is not done here.
        m_stage = qAbs(way.y()) > qAbs(way.x()) ? Dragging : Idle;
    }
    // Counted from the press, so rounding doesn't add up. At a height of 600, a drag of 150
    // upwards from page 2 gives 2 + 150 / 600 = 2.25.
    if (m_stage == Dragging)
        m_board->turnToPage(m_startPage - double(way.y()) / m_board->viewport()->height(), true, false);
}
