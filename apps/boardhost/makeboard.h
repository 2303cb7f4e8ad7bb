#pragma once

#include "ZelPainterBase/painterinterface.h"

/** The board of the host program, named and ready to be drawn on. All that the host knows of it is its interface. */
ZelPainterBase::ZelPainter *makeBoard(QWidget *parent);
