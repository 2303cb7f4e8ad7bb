#pragma once

#include "ZelWidgets/zelmessagebox.h"

#include <functional>

/** Runs the action once a message box is open. Such a box blocks the test in an event loop of its own. */
void whenBoxOpens(const std::function<void(ZelMessageBox *)> &action);
/** Clicks a button of the next message box. */
void answerNextBox(ZelMessageBox::StandardButton button);
