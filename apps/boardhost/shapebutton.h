#pragma once

#include "makeboard.h"

class ButtonBar;

/** Puts the button on the bar whose menu offers the shapes of the catalogue. Each choice is inserted at once. */
void addShapeButton(ButtonBar *bar, ZelPainterBase::ZelPainter *board);
