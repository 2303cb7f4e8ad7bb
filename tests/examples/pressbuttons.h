#pragma once

#include "ZelPainterBase/painterinterface.h"

#include <QtWidgets>

/**
 * Compiled into an example, this is somebody who presses its buttons one after the other and looks each time whether
 * the other board shows anything, on the same pages. The program ends with failure when it was not as it should be.
 */
static void pressButtons()
{
    auto *clock = new QTimer(qApp);
    QObject::connect(clock, &QTimer::timeout, qApp, [] {
        const QList<QPair<QString, bool>> expected = {
            {"Pen", false}, {"Picture", true}, {"Save", true}, {"Undo", false}, {"Open", true}};
        static int pressed = 0;
        for (const QWidget *window : QApplication::topLevelWidgets()) {
            const auto *buttons = window->findChild<QToolBar *>();
            if (!buttons)
                continue;
            const auto boards = window->findChildren<ZelPainterBase::ZelPainter *>();
            const bool isShown = !boards.first()->isEmpty();
            const bool hasSamePages = boards.first()->getPageNum() == boards.last()->getPageNum();
            if (pressed > 0 && (isShown != expected[pressed - 1].second || !hasSamePages)) {
                qCritical() << "after" << expected[pressed - 1].first << "the other board is wrong";
                QCoreApplication::exit(1);
            } else if (pressed == expected.size()) {
                QCoreApplication::exit(0);
            } else {
                for (QAction *button : buttons->actions()) {
                    if (button->text() == expected[pressed].first)
                        button->trigger();
                }
            }
            ++pressed;
            return;
        }
    });
    clock->start(2000);
}
Q_COREAPP_STARTUP_FUNCTION(pressButtons)
