#pragma once

#include <QString>

class BoardWindow;

/**
 * Draws on a board the way a user does, with pointer events on the window, and saves the result as a picture.
 * Returns the program's exit code; what went wrong stands on the error output.
 */
int runScriptedDrawing(BoardWindow &window, const QString &path);
