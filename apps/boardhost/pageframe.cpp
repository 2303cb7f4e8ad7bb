/*
 * Keeps a board and its tools centred at the proportions of the page. A new board, a new page size
 * and a resize all end in placeBoard(), which does nothing until setBoard() has set both widgets.
 * The window to keep free is one static pointer, shared by all frames.
 */
#include "pageframe.h"

#include "RulerGaugeTool/rulergaugetoolwidget.h"

#include <QScreen>

// Becomes null by itself when the window is deleted.
QPointer<QWidget> PageFrame::s_keptFree;

PageFrame::PageFrame(QWidget *parent)
    : ClassroomInterface(parent)
{
    setMinimumSize(PageSize / 4);
    QPalette quiet = palette();
    quiet.setColor(QPalette::Window, QColor(0x3A, 0x3E, 0x48));
    setPalette(quiet);
    setAutoFillBackground(true);
}

void PageFrame::setBoard(QWidget *board, RulerGaugeToolWidget *tools)
{
    m_board = board;
    m_tools = tools;
    m_tools->raise();
    placeBoard();
}

void PageFrame::setPageSize(QSize size)
{
    m_pageSize = size;
    placeBoard();
}

void PageFrame::resizeEvent(QResizeEvent *)
{
    placeBoard();
}

void PageFrame::placeBoard()
{
    if (!m_board)
        return;
    // With pages of 1280 x 590, a frame of 1280 x 800 gives the board its full width and 105
    // pixels free above it.
    QRect place(QPoint(), m_pageSize.scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(rect().center());
    m_board->setGeometry(place);
    m_tools->setGeometry(place);
    m_tools->resetVisibleRect();
}

ExcludeArea *PageFrame::excludeAreaObject()
{
    return s_keptFree && s_keptFree->isVisible() ? this : nullptr;
}

QRect PageFrame::excludeAreaRect()
{
    return s_keptFree ? s_keptFree->frameGeometry() : QRect();
}

int PageFrame::frameRate()
{
    return qRound(screen()->refreshRate());
}
