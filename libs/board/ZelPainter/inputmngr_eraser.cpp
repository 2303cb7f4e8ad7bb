/*
 * Takes eraser points, both direct ones and those of a gesture, without effect: no shape is
 * removed and nothing is remembered between press, move and release.
 */
#include "inputmngr.h"

void InputMngr::eraserPress(const ZelXGesturePoint &) {}

void InputMngr::eraserMove(const ZelXGesturePoint &) {}

void InputMngr::eraserRelease(const ZelXGesturePoint &) {}

void InputMngr::gestureEraserPress(const ZelXGesturePoint &) {}

void InputMngr::gestureEraserMove(const ZelXGesturePoint &) {}

void InputMngr::gestureEraserRelease(const ZelXGesturePoint &) {}

void InputMngr::removeEraserShape(ZelXShape *) {}

void InputMngr::finishErasing(const QString &) {}
