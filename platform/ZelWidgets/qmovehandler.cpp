/*
 * Watches the title bar's mouse events without consuming them and moves the window along.
 */
#include "ZelWidgets/qmovehandler.h"

#include <QMouseEvent>
#include <QWidget>

QMoveHandler::QMoveHandler(QWidget *window, QWidget *titleBar)
    : m_window(window)
{
    titleBar->installEventFilter(this);
}

bool QMoveHandler::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseMove)
        return false;
    const auto *mouse = static_cast<QMouseEvent *>(event);
    // A move reports no button of its own, so this is the press. A window at (100, 50) gripped at
    // (130, 60) keeps (30, 10); with the pointer at (200, 100) it moves to (170, 90).
    if (mouse->button() == Qt::LeftButton)
        m_grip = mouse->globalPos() - m_window->pos();
    else if (event->type() == QEvent::MouseMove && mouse->buttons() & Qt::LeftButton)
        m_window->move(mouse->globalPos() - m_grip);
    return false;
}
