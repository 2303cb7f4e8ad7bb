#pragma once

#include "makeboard.h"

class ButtonBar;

/** Puts the buttons on the bar that bring pictures onto the board. Their windows open above the parent. */
void addPictureButtons(ButtonBar *bar, ZelPainterBase::ZelPainter *board, const BoardPlace &place, QWidget *parent);
