#pragma once

#include <QSize>

class QWidget;

/** What the system puts around a window. It tells only when the window is shown. */
constexpr QSize WindowFrame(8, 40);

/** The size of a window that just fits on its screen. */
QSize roomOnScreen(const QWidget &window);
