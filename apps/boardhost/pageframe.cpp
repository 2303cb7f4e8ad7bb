#include "pageframe.h"

PageFrame::PageFrame(QWidget *parent)
    : QWidget(parent)
{
    setMinimumSize(PageSize / 4);
}

void PageFrame::setBoard(QWidget *board)
{
    m_board = board;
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
    QRect place(QPoint(), PageSize.scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(rect().center());
    m_board->setGeometry(place);
}
