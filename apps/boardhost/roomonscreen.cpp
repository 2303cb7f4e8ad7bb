/*
 * Takes the assumed frame off the screen's free area: 1920 x 1040 leaves 1912 x 1000.
 */
#include "roomonscreen.h"

#include <QScreen>
#include <QWidget>

QSize roomOnScreen(const QWidget &window)
{
    return window.screen()->availableSize() - WindowFrame;
}
