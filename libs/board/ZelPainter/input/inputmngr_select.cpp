/*
 * Feeds pointer points to the selection control and turns a drag with Ctrl into a drag of copies.
 * The press notes an anchor and resets the copy flag, the move decides once per drag whether to
 * copy, and the release clears the state before it reaches the control. While a text is being
 * edited, moves are held back from the control. The homework steps at the end pass on to the pen.
 */
#include "input/inputmngr.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <QLineF>

#include <algorithm>

void InputMngr::selectPress(const ZelXGesturePoint &point)
{
    m_selecting = true;
    m_copyStarted = false;
    if (!m_view || !m_control)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    m_pressAnchor = scenePoint;
    if (m_view->isOutDrawingArea(scenePoint))
        return;
    // A press on the open text belongs to its editor; a press elsewhere ends the text first and
    // then selects.
    if (m_view->getCurrentEditingText()) {
        if (isOnEditedText(scenePoint))
            return;
        finishText();
    }
    m_control->mousePressSelect(point);
}

void InputMngr::selectMove(const ZelXGesturePoint &point)
{
    if (!m_view || !m_control)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint) || m_view->getCurrentEditingText())
        return;
    // Ctrl is read at each move, so it can also be pressed in the middle of a drag.
    if (!m_copyStarted && m_selecting && ZelTouch::keyboardModifiers() & Qt::ControlModifier) {
        const ZelSceneControl::ControlStatus status = m_control->getStatus();
        const bool isPressed =
            status == ZelSceneControl::StatusCtrlPressed || status == ZelSceneControl::StatusMovePressed;
        // A click trembles, and nothing may move before it is sure to be none.
        if (isPressed && QLineF(m_pressAnchor, scenePoint).length() < ShakeRange)
            return;
        // From a mere press the copies start at the anchor, which makes up for the moves held back
        // above. In a running drag they start at the current point.
        if (isPressed || status == ZelSceneControl::StatusMoving) {
            // Set before the call, since moves that arrive while a message is open must not start
            // a second copy. It stays set if nothing could be copied, and the drag goes on with
            // the originals.
            m_copyStarted = true;
            const QPointer<InputMngr> self(this);
            startCopyDrag(isPressed ? m_pressAnchor : scenePoint);
            // While a message was open the release has come, and the host may have closed the board.
            if (!self || !m_selecting)
                return;
        }
    }
    m_control->mouseMoveSelect(point);
}

void InputMngr::selectRelease(const ZelXGesturePoint &point)
{
    m_selecting = false;
    m_copyStarted = false;
    if (SelectedManager *selected = selectedManager())
        selected->setAreaSelectPending(false);
    if (!m_view || !m_control)
        return;
    if (m_view->getCurrentEditingText() && isOnEditedText(m_view->mapToScene(point.pos().toPoint())))
        return;
    m_control->mouseReleaseSelect(point);
}

void InputMngr::startCopyDrag(QPointF scenePoint)
{
    // The task limit is checked before any clone exists, so a refusal leaves nothing to free.
    const QList<ZelXShape *> selection = m_control->getSelectedData();
    if (m_view->checkExceedTaskCount(selection))
        return;
    QList<ZelXShape *> copies;
    for (ZelXShape *shape : selection) {
        if (ZelXShape *copy = shape->canCopy() ? shape->clone() : nullptr)
            copies.append(copy);
    }
    if (copies.isEmpty())
        return;
    // Ends the operation on the originals before the selection passes to the copies; otherwise the
    // control would still be dragging the old shapes.
    m_control->stopOperation();
    addCopiedShapes(copies);
    m_control->setSelectedData(copies, true);
    m_control->setCopyStatus(true, scenePoint);
}

/** Puts the copies above everything, in the layer order of their originals, as one step. */
void InputMngr::addCopiedShapes(QList<ZelXShape *> copies)
{
    auto *package =
        dynamic_cast<Board::CommandPackage2 *>(Board::createCommand(Board::TypePackage2, m_scene, m_view, true));
    if (!package)
        return;
    // Lowest first, as layers are given out in rising order: with a highest layer of 10, copies of
    // shapes on 7, 3 and 5 are sorted to 3, 5, 7 and get 11, 12 and 13.
    std::sort(copies.begin(), copies.end(), ZelXShape::isBelow);
    int layer = m_scene->getMaxZValue();
    for (ZelXShape *copy : qAsConst(copies)) {
        copy->setZValue(++layer);
        // Members share the layer of their group, so the next copy still lies above all of them.
        if (const auto *group = dynamic_cast<ZelXShapeGroup *>(copy)) {
            for (ZelXShape *member : group->getShapes())
                member->setZValue(layer);
        }
        Board::addNewShape(package, copy, m_scene);
    }
    m_scene->addCommand(package);
}

void InputMngr::homeworkPress(const ZelXGesturePoint &point)
{
    if (!m_view || !m_scene)
        return;
    const BoardToolBase *tool = m_view->getBoardToolNew();
    const BoardToolHomework *stamp = tool ? tool->toBoardToolTask() : nullptr;
    // When all marks of this type are set, the press ends in a warning. Without a homework tool
    // the point goes straight to the pen.
    if (stamp && m_scene->hasAllMarks(stamp->getTaskType())) {
        m_view->warningTaskGrade();
        return;
    }
    penPress(point);
}

void InputMngr::homeworkMove(const ZelXGesturePoint &point)
{
    penMove(point);
}

void InputMngr::homeworkRelease(const ZelXGesturePoint &point)
{
    penRelease(point);
}

bool InputMngr::isAreaSelecting(QPointF scenePoint) const
{
    // The pending test comes first, so the control is not asked when no selection waits.
    return isSelectionPending() && !m_control->hasOperate(scenePoint);
}
