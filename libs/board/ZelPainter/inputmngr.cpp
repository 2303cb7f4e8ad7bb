/*
 * Gives the pen, drawing and scaling calls of the input manager empty bodies. Points change
 * nothing, and only getDpi yields a live value, the scale held by m_history.
 */
#include "inputmngr.h"

InputMngr::InputMngr(ZelGraphicsScene *, ZelGraphicsView *, ZelSceneControl *) {}

InputMngr::~InputMngr() = default;

void InputMngr::penPress(const ZelXGesturePoint &) {}

void InputMngr::penMove(const ZelXGesturePoint &) {}

void InputMngr::penRelease(const ZelXGesturePoint &) {}

// The answer is null for every point, so a caller must be ready to go on without a command.
Board::CommandDraw *InputMngr::startDraw(const ZelXGesturePoint &)
{
    return nullptr;
}

void InputMngr::doingDraw(Board::CommandDraw *, const ZelXGesturePoint &, bool) {}

void InputMngr::scaleItem(QPointF) {}

void InputMngr::finishDraw(const QString &) {}

void InputMngr::clearOperation() {}

void InputMngr::cancelOperation() {}

double InputMngr::getDpi() const
{
    return m_history.dpiScale();
}
