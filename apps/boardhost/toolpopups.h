#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

/**
 * Opens popups beside the buttons of a window, one at a time. A popup closes with a second click on its button, when
 * the pointer goes to the board beside it, and with a press anywhere else, by whatever device; that press does its work
 * as well.
 */
class ToolPopups : public QObject
{
    Q_OBJECT

public:
    explicit ToolPopups(QWidget *window);

    /** Opens the popup, which is a child of the window, or closes it when it is open. */
    void toggle(QWidget *popup, QWidget *button);

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void closeBeside(const QWindow *window, QPoint global);

    QWidget *m_window;
    QPointer<QWidget> m_popup;
    QPointer<QWidget> m_button;
};
