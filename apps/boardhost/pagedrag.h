#pragma once

#include <QObject>
#include <QPoint>

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * Lets the hand of the view tool drag the board up and down. The page follows the pointer and stops with it, because
 * the whole class sees where it goes. Belongs to the board.
 */
class PageDrag : public QObject
{
    Q_OBJECT

public:
    explicit PageDrag(ZelPainterBase::ZelPainter *board);

protected:
    bool eventFilter(QObject *sheet, QEvent *event) override;

private:
    enum Stage { Idle, Pressed, Dragging };

    void follow(QPoint way);

    ZelPainterBase::ZelPainter *m_board;
    Stage m_stage = Idle;
    QPoint m_start;
    double m_startPage = 0;
};
