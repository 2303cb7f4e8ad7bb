#pragma once

#include <QString>

class BoardWindow;

/**
 * Draws on a board the way a user does, with pointer events on the window, and saves the result as a picture. A second
 * board, which may be null, has to end with the same drawing. Returns the program's exit code; what went wrong stands
 * on the error output.
 */
int runScriptedDrawing(BoardWindow &window, const BoardWindow *second, const QString &path);
