#pragma once

#include "ZelPainterBase/painterinterface.h"

class ButtonBar;
class QAction;
class ToolPalette;

/**
 * What a teacher needs on a page of homework: a button that makes the user one, the marks, and their count. Returns the
 * button.
 */
QAction *addMarkButtons(ButtonBar *bar, ToolPalette *palette, ZelPainterBase::ZelPainter *board);
