// Edits of the selection without a dragging pointer: keys, two fingers, the host, and what a menu shares with them.

#include "boardname.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commandmove2.h"
#include "multioperate/multioperate.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshapegroup.h"

#include <QDebug>
#include <QKeyEvent>

#include <cmath>

namespace {

/** What an arrow key rolls the board, in pages. */
constexpr double RollStep = 0.1;

// Press and release both ask here, so that a key which can start a move is also one that can
// finish it.
bool isArrow(int key)
{
    return key == Qt::Key_Left || key == Qt::Key_Up || key == Qt::Key_Right || key == Qt::Key_Down;
}

} // namespace

// Keys

bool ZelSceneControl::overrideKeyPressEvent(QKeyEvent *event)
{
    // The way of the pointer counts from its press: a key in between would make the items jump.
    if (m_view->getCurrentEditingText() || (m_isPressed && isArrow(event->key())))
        return true;
    switch (event->key()) {
    case Qt::Key_Escape:
        // In other input modes Escape leaves the selection alone.
        if (m_view->inputMode() == ZelPainterBase::ModeSelect) {
            clearSelectedItems();
            updateSelectedData(false);
        }
        break;
    case Qt::Key_Left:
        slotLeft(event->isAutoRepeat());
        break;
    case Qt::Key_Up:
        slotUp(event->isAutoRepeat());
        break;
    case Qt::Key_Right:
        slotRight(event->isAutoRepeat());
        break;
    case Qt::Key_Down:
        slotDown(event->isAutoRepeat());
        break;
    default:
        break;
    }
    return true;
}

bool ZelSceneControl::overrideKeyReleaseEvent(QKeyEvent *event)
{
    // Qt also sends releases for a key that is held down, marked as auto-repeat. Only the real one
    // ends the move, otherwise each repeat would become a move of its own.
    if (isArrow(event->key()) && !event->isAutoRepeat() && !m_isPressed) {
        m_isArrowRestarted = true;
        m_operate->finishMoveShapes();
    }
    return true;
}

void ZelSceneControl::slotLeft(bool isRepeat)
{
    moveSelectedItems(-1, 0, isRepeat);
}

void ZelSceneControl::slotRight(bool isRepeat)
{
    moveSelectedItems(1, 0, isRepeat);
}

void ZelSceneControl::slotUp(bool isRepeat)
{
    // With nothing selected, up and down roll the board instead. Left and right have no such
    // second meaning.
    if (m_selected.isEmpty())
        rollPage(-RollStep);
    else
        moveSelectedItems(0, -1, isRepeat);
}

void ZelSceneControl::slotDown(bool isRepeat)
{
    if (m_selected.isEmpty())
        rollPage(RollStep);
    else
        moveSelectedItems(0, 1, isRepeat);
}

// Moves the selection by keys, through the same calls as a drag. Holding the right key gives one
// press and then repeats: the press moves by 1 in a move of its own, the first repeat starts a
// second move without going anywhere, and the next three pass offsets of 1, 2 and 3 to
// moveShapes(), which counts from the start of the move.
void ZelSceneControl::moveSelectedItems(double dx, double dy, bool isRepeat)
{
    if (!m_scene->getHasAuthority() || !m_scene->isItemMovable())
        return;
    const QList<ZelXShape *> items = getOperatingData();
    if (!isRepeat) {
        // Makes the first repeat after this press start a new move instead of adding to an offset
        // left over from an earlier one.
        m_isArrowRestarted = true;
        m_operate->startMoveShapes(items);
        m_operate->moveShapes(items, dx, dy);
    } else if (m_isArrowRestarted || !m_operate->isMoving()) {
        // The press is a step of its own. From here on the key counts as held.
        m_isArrowRestarted = false;
        // Also reached when the move was ended from elsewhere while the key was held. The offset
        // goes back to zero together with the new start, since the two belong together.
        m_operate->startMoveShapes(items);
        m_arrowOffset = QPointF();
    } else {
        m_arrowOffset += QPointF(dx, dy);
        m_operate->moveShapes(items, m_arrowOffset.x(), m_arrowOffset.y());
    }
    updateRange();
    showContextMenu();
}

void ZelSceneControl::rollPage(double pages)
{
    if (!m_view->getHasAuthority() || !m_scene->isItemMovable())
        return;
    if (m_view->turnPageDisabled()) {
        qCInfo(logBoard) << "limit student turn page";
        return;
    }
    // The page turn is passed on as not to be sent when the board belongs to a save dialog.
    const bool isSent = !BoardName::isSaveDialog(m_scene->getName());
    // Counts from the target page and takes fractions: with the target at 2, the down key asks for
    // 2.1 and the up key for 1.9.
    m_view->turnToPage(m_view->getCurrentTargetPageIndex() + pages, isSent, false);
}

// Two fingers

void ZelSceneControl::gestureScaleStart()
{
    // A drag may still be going on when the second finger comes down. It is finished first and its
    // press forgotten, so that the pinch starts from settled items and the arrow keys are not held
    // back by the old press.
    m_operate->finishAll();
    m_isPressed = false;
    m_isPinching = true;
    setCurrentStatus(StatusGestureScale);
    updateRange();
    updateContextMenu();
}

/** The factor counts from the start. */
void ZelSceneControl::gestureScaling(double factor)
{
    // A factor that is not finite is dropped. Nothing is lost by it, as the next good factor again
    // covers the whole way from the start.
    if (!m_isPinching || !std::isfinite(factor))
        return;
    m_operate->gestureScaleShapes(getOperatingData(), factor);
    updateRange();
    // The menu is hidden while items are pinched, but stays for a single group, which is what
    // m_groupHandles stands for.
    if (!m_groupHandles)
        hideContextMenu();
}

void ZelSceneControl::gestureScaleFinish()
{
    // Something else may have ended the pinch before the fingers were lifted.
    if (!m_isPinching)
        return;
    const QList<ZelXShape *> &items = getOperatingData();
    BuriedPointManager *tracker = m_scene->getBuriedPointManager();
    // Groups alone are not counted as scaled. One item that is no group is enough, and the whole
    // selection is then reported, as ShapeSeveral if there is more than one.
    const bool isAnyScaled =
        std::any_of(items.begin(), items.end(), [](const ZelXShape *shape) { return !shape->isShapeGroup(); });
    if (isAnyScaled && tracker)
        tracker->trackUseSecondEditTool(items.size() == 1 ? items.first()->getType() : ShapeSeveral,
                                        BuriedPointManager::EditScaleByGesture, {}, BuriedPointManager::NoShapeCode);
    stopOperation();
    // Takes back the hiding done in gestureScaling(). The buttons are then chosen anew for the
    // items as they are now.
    showContextMenu();
    updateContextMenu();
}

// The host

void ZelSceneControl::startMove()
{
    // A move the host has not stopped is finished first, so that its command is not lost when
    // m_hostMove is set again.
    stopMove();
    m_hostOffset = QPointF();
    // With everything locked m_hostMove stays null, and the calls to move() and stopMove() that
    // follow do nothing.
    if (isLockAll())
        return;
    m_operate->finishAll();
    m_scene->setIsDataModified(true);
    m_hostMove = dynamic_cast<Board::CommandMove2 *>(Board::createCommand(Board::TypeMove2, m_scene, m_view, true));
    m_hostMove->startMove(getOperateData());
    // The same command is handed to the scene at the start, after each step and at the end. In
    // between m_hostMove keeps pointing to it.
    m_scene->addCommand(m_hostMove);
}

// Takes single steps from the host and adds them up, because moveBy() is given the whole way since
// startMove(): steps of (3, 0) and (2, 1) become calls with (3, 0) and (5, 1).
void ZelSceneControl::move(double dx, double dy)
{
    const QPointF offset = m_hostOffset + QPointF(dx, dy);
    // The sum is tested before it is stored, so one step that is not finite doesn't spoil the
    // steps after it.
    if (!m_hostMove || !UBGeometryUtils::isFinitePoint(offset))
        return;
    m_hostOffset = offset;
    m_hostMove->moveBy(offset.x(), offset.y());
    m_scene->addCommand(m_hostMove);
}

void ZelSceneControl::stopMove()
{
    // May be called without a running move, as startMove() does each time.
    if (!m_hostMove)
        return;
    // Finished before it is handed over for the last time. Only the pointer is dropped then, the
    // command is not deleted here.
    m_hostMove->finish();
    m_scene->addCommand(m_hostMove);
    m_hostMove = nullptr;
}

// Actions

void ZelSceneControl::finishAll()
{
    m_operate->finishAll();
}

void ZelSceneControl::clickDelete()
{
    // An inserted text goes away without a question and without being counted.
    if (m_view->getInsertText()) {
        m_view->clearOperation();
        clearSelectedItems();
        return;
    }
    // While a question is open, others may take away some of it.
    m_scene->getDataMgr()->deleteAfterQuestion(getOperateData(), [this] {
        // Has to come before the items are deleted: the kind of item is read from the selection,
        // and with an empty selection nothing would be counted.
        secondaryEditorBuriedPoint(BuriedPointManager::EditDelete);
        m_operate->deleteShapes(getOperateData());
        clearSelectedItems();
        updateSelectedData(false);
    });
}

// One layer up or down is offered nowhere: the keys for it do nothing.
void ZelSceneControl::clickLayerUp() {}

void ZelSceneControl::clickLayerDown() {}

void ZelSceneControl::clickLayerTop()
{
    m_operate->layerTopShapes(getOperateData());
    secondaryEditorBuriedPoint(BuriedPointManager::EditBringToFront);
}

void ZelSceneControl::clickLayerBottom()
{
    m_operate->layerBottomShapes(getOperateData());
    secondaryEditorBuriedPoint(BuriedPointManager::EditSendToBack);
}

// Reports one operation with the kind of item it was done to. A single arrow of the catalogue is
// reported with its own type and the code 1003, several items as ShapeSeveral without a code. The
// map is taken by value, so that the code can be added to it without changing the caller's.
void ZelSceneControl::secondaryEditorBuriedPoint(int operation, QMap<QString, QVariant> extra)
{
    const QList<ZelXShape *> &items = getOperatingData();
    BuriedPointManager *tracker = m_scene->getBuriedPointManager();
    // Callers that empty the selection have to report before they do so.
    if (items.isEmpty() || !tracker)
        return;
    const ZelXShape *single = items.size() == 1 ? items.first() : nullptr;
    quint16 shapeCode = BuriedPointManager::NoShapeCode;
    // For several items the pointer is null and so is the result of the cast, which skips the
    // code.
    if (const auto *group = dynamic_cast<const ZelXShapeGroup *>(single)) {
        shapeCode = group->getShapeLibType();
        extra.insert(QStringLiteral("shapeCode"), int(shapeCode));
    }
    tracker->trackUseSecondEditTool(single ? single->getType() : ShapeSeveral, operation, extra, shapeCode);
}
