#pragma once

#include "ZelPainterBase/painterinterface.h"

class ButtonBar;

/** The button that puts sounds and films onto the board. */
void addMediaButton(ButtonBar *bar, ZelPainterBase::ZelPainter *board, QWidget *parent);
/** As the button does. False for other files. */
bool insertMedia(ZelPainterBase::ZelPainter *board, const QString &path, QWidget *parent);
/** A card was clicked. False when its file isn't here. */
bool playMedia(ZelPainterBase::ZelPainter *board, const QString &fileId, QWidget *parent);
