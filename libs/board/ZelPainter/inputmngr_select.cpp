/*
 * Ignores the points of selecting and homework, and reports for every position that no area is
 * being selected.
 */
#include "inputmngr.h"

void InputMngr::selectPress(const ZelXGesturePoint &) {}

void InputMngr::selectMove(const ZelXGesturePoint &) {}

void InputMngr::selectRelease(const ZelXGesturePoint &) {}

void InputMngr::homeworkPress(const ZelXGesturePoint &) {}

void InputMngr::homeworkMove(const ZelXGesturePoint &) {}

void InputMngr::homeworkRelease(const ZelXGesturePoint &) {}

bool InputMngr::isAreaSelecting(QPointF) const
{
    return false;
}
