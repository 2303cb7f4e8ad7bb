#include "input/inputmngr.h"

#include "multioperate/zelscenecontrol.h"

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

void InputMngr::finishText() {}

bool InputMngr::isOnEditedText(QPointF) const
{
    return false;
}

bool InputMngr::isOperating() const
{
    if (!m_control)
        return false;
    switch (m_control->getStatus()) {
    case ZelSceneControl::StatusScaling:
    case ZelSceneControl::StatusMoving:
    case ZelSceneControl::StatusRotating:
        return true;
    default:
        return false;
    }
}
