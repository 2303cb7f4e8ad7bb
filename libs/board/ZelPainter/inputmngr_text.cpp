/*
 * Takes the text calls without effect: nothing is inserted or removed, drawText answers false for
 * any string, and isOperating is false at all times.
 */
#include "inputmngr.h"

void InputMngr::textPress(const ZelXGesturePoint &) {}

void InputMngr::textMove(const ZelXGesturePoint &) {}

void InputMngr::textRelease(const ZelXGesturePoint &) {}

void InputMngr::insertText(QPoint) {}

bool InputMngr::drawText(const QString &)
{
    return false;
}

void InputMngr::removeUnfinishText() {}

void InputMngr::finishCurrentOperationText() {}

bool InputMngr::isOperating() const
{
    return false;
}
