#pragma once

#include <QObject>
#include <QPoint>

class QWidget;

/** Lets the user drag a window without a frame by its title bar. */
class QMoveHandler : public QObject
{
    Q_OBJECT

public:
    QMoveHandler(QWidget *window, QWidget *titleBar);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *const m_window;
    /** Where the pointer holds the window. */
    QPoint m_grip;
};
