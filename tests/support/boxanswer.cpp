/*
 * Polls the event loop with zero timers until a message box is the active modal widget, so call
 * these before the box opens and blocks.
 */
#include "boxanswer.h"

#include <QAbstractButton>
#include <QApplication>
#include <QTimer>

void whenBoxOpens(const std::function<void(ZelMessageBox *)> &action)
{
    QTimer::singleShot(0, qApp, [action] {
        if (auto *box = qobject_cast<ZelMessageBox *>(QApplication::activeModalWidget()))
            action(box);
        else
            whenBoxOpens(action);
    });
}

void answerNextBox(ZelMessageBox::StandardButton button)
{
    whenBoxOpens([button](ZelMessageBox *box) { box->button(button)->click(); });
}
