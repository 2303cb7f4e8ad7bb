// The pointer with the select tool: a press decides what its moves do, and the release ends it.

#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "multioperate/achoritemmanager.h"
#include "multioperate/graphicsitemalignmgr.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxcard.h"
#include "zelx/zelxshape.h"

#include <algorithm>
#include <cmath>

namespace {

/** A press that moves less, in scene units, is a click. */
constexpr double StartDistance = 1.0;
/** So many places are painted faster as one, unless more than two thirds of what lies there stay as they are. */
constexpr int ManyItems = 100;
constexpr int MostOfAll = 3;

bool isCtrlDown()
{
    return ZelTouch::keyboardModifiers() & Qt::ControlModifier;
}

/** Adds the items that the list lacks, and takes those away that it has. */
QList<ZelXShape *> toggled(const QList<ZelXShape *> &list, const QList<ZelXShape *> &items)
{
    const QSet<ZelXShape *> known(list.begin(), list.end());
    const QSet<ZelXShape *> changed(items.begin(), items.end());
    QList<ZelXShape *> result;
    std::copy_if(list.begin(), list.end(), std::back_inserter(result),
                 [&changed](ZelXShape *shape) { return !changed.contains(shape); });
    std::copy_if(items.begin(), items.end(), std::back_inserter(result),
                 [&known](ZelXShape *shape) { return !known.contains(shape); });
    return result;
}

} // namespace

// Press

void ZelSceneControl::mousePressSelect(const ZelXGesturePoint &point)
{
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (BuriedPointManager *tracker = m_scene->getBuriedPointManager())
        tracker->restartTimer();
    m_operate->finishAll();
    followSelection();
    setCurrentStatus(StatusNone);
    restoreMenuAfterText();
    m_guides->hideAlignIndicators();
    closePopupsBeside(scenePoint);
    if (m_view->getCurrentEditingText()) {
        if (m_shapeHandles && m_shapeHandles->menuButtonContains(scenePoint))
            m_scene->setFocusItem(nullptr);
        return;
    }
    m_lastPoint = m_pressPoint = scenePoint;
    m_isPressed = true;
    m_ctrlPressedShape = nullptr;
    m_selectedManager->setPressedShape(nullptr);
    m_isCtrlPress = isCtrlDown();
    if (menuContainsPt(scenePoint))
        setCurrentStatus(StatusSelected); // what lies below the menu is not meant
    else if (m_isCtrlPress)
        pressWithCtrl(point);
    else
        pressPlain(point);
}

void ZelSceneControl::mousePressSelectText(const ZelXGesturePoint &point, ZelXShape *text)
{
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    restoreMenuAfterText();
    closePopupsBeside(scenePoint);
    setSelectedData({text}, true);
    m_ctrlItems.clear();
    m_isCtrlPress = false;
    m_isPressed = true;
    m_lastPoint = m_pressPoint = scenePoint;
    arm(StatusMovePressed);
}

/** Adds to the selection. On what is selected already, the release or a drag tells what was meant. */
void ZelSceneControl::pressWithCtrl(const ZelXGesturePoint &point)
{
    m_ctrlItems = remember(getOperatingData());
    ZelXShape *top = getTopShapeAt(m_pressPoint, false);
    if (hasOperate(m_pressPoint)) {
        m_ctrlPressedShape = top ? top->getShapeObj() : nullptr;
        arm(StatusCtrlPressed);
    } else if (top) {
        const QList<ZelXShape *> grown = getOperatingData() + QList<ZelXShape *>{top};
        m_ctrlItems = remember(grown);
        setSelectedData(grown, true);
        arm(StatusMovePressed);
    } else {
        pressBesideItems(point);
    }
}

void ZelSceneControl::pressPlain(const ZelXGesturePoint &point)
{
    m_ctrlItems.clear();
    if (pressHandle())
        return;
    ZelXShape *top = getTopShapeAt(m_pressPoint, true);
    if (!isLockAll() && containsInMove(m_pressPoint)) {
        m_selectedManager->setPressedShape(top);
        arm(StatusMovePressed);
    } else if (top && !top->isLockAll() && !m_selectedManager->isSelectionPending()) {
        setSelectedData({top}, true);
        arm(StatusMovePressed);
    } else {
        pressBesideItems(point);
    }
}

bool ZelSceneControl::pressHandle()
{
    SelectionHandles *shown = handles();
    if (!shown)
        return false;
    const bool isOnCorner = shown->cornerContains(m_pressPoint);
    const bool isOnRotate = shown->rotateButtonContains(m_pressPoint);
    const bool isOnMenu = menuButtonContainsPt(m_pressPoint);
    if (isOnCorner) {
        arm(m_groupHandles ? StatusGroupCornerPressed : StatusScalePressed);
    } else if (isOnMenu && !(isOnRotate && m_groupHandles)) {
        setCurrentStatus(StatusSelected);
    } else if (isOnRotate) {
        m_rotationDelta = 0;
        m_startRotation = getRotateAngle(getOperatingData());
        if (!m_groupHandles)
            m_startRotation = getAvailableRotateAngle(m_startRotation);
        shown->setRotateAngle(m_startRotation);
        arm(StatusRotatePressed);
        updateContextMenuPos();
        showContextMenu();
    } else {
        return false;
    }
    return true;
}

/** On the bare board, or on what is locked: the moves open a rubber band. */
void ZelSceneControl::pressBesideItems(const ZelXGesturePoint &point)
{
    setSelectedData({}, true);
    setCurrentStatus(StatusRubberBandPressed);
    m_selectedManager->startRubberBand(point.pos());
}

/** A drag counts from the selection as it is now. */
void ZelSceneControl::arm(ControlStatus pressed)
{
    setAlignInfo();
    m_pressRange = getSelectedRange();
    setCurrentStatus(pressed);
}

/** From here on the moves drag copies, which lie where their originals were at the point. */
void ZelSceneControl::setCopyStatus(bool copy, QPointF scenePoint)
{
    m_ctrlItems.clear();
    m_isCtrlPress = false;
    m_isCopyDrag = copy;
    m_pressPoint = scenePoint;
    m_isPressed = true;
    arm(StatusMovePressed);
}

// Move

void ZelSceneControl::mouseMoveSelect(const ZelXGesturePoint &point)
{
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    // What was pressed beside the menu may be dragged across it.
    const bool isAtRest = m_status == StatusNone || m_status == StatusSelected;
    if (isAtRest && menuContainsPt(scenePoint))
        return;
    if (m_status == StatusSelected)
        updateCursorStyle();
    if (!m_isPressed || !startDrag(scenePoint))
        return;
    const QRectF rangeBefore = getSelectedRange();
    m_guides->setVisibleSceneRect(m_view->getVisibleSceneRect()); // the page may have turned since the press
    switch (m_status) {
    case StatusRubberBand:
        dragRubberBand(point);
        followSelection();
        return;
    case StatusMoving:
        moveMSelectedItems(scenePoint.x() - m_pressPoint.x(), scenePoint.y() - m_pressPoint.y());
        break;
    case StatusScaling:
        scaleTo(scenePoint);
        break;
    case StatusGroupCornerDragging:
        if (m_groupHandles)
            m_groupHandles->dragCorner(scenePoint);
        break;
    case StatusRotating:
        rotateTo(scenePoint);
        break;
    default:
        return;
    }
    updateRange();
    hideContextMenu();
    // With the items, or each step would be painted twice.
    followSelection();
    if (m_isPaintedAsOne)
        m_scene->update(rangeBefore | getSelectedRange());
}

/** Turns the pressed status into its running one once the pointer has left the place. False until then. */
bool ZelSceneControl::startDrag(QPointF scenePoint)
{
    switch (m_status) {
    case StatusRubberBandPressed:
        setCurrentStatus(StatusRubberBand);
        return true;
    case StatusCtrlPressed:
        setCurrentStatus(StatusMovePressed);
        return false;
    case StatusMovePressed:
    case StatusScalePressed:
    case StatusGroupCornerPressed:
    case StatusRotatePressed:
        if (!checkStart(scenePoint))
            return false;
        if (m_groupHandles && m_status == StatusGroupCornerPressed)
            m_groupHandles->startDragCorner(scenePoint);
        if (m_groupHandles && m_status == StatusRotatePressed)
            m_groupHandles->startRotate(m_startRotation);
        m_isPaintedAsOne = isPaintedFasterAsOne();
        setCurrentStatus(ControlStatus(m_status + 1));
        return true;
    default:
        return true;
    }
}

bool ZelSceneControl::checkStart(QPointF scenePoint) const
{
    const QPointF way = scenePoint - m_pressPoint;
    return std::abs(way.x()) >= StartDistance || std::abs(way.y()) >= StartDistance;
}

bool ZelSceneControl::isPaintedFasterAsOne() const
{
    const int moving = getOperateData().size();
    return moving >= ManyItems && m_scene->getShapesIn(getSelectedRange()).size() <= MostOfAll * moving;
}

void ZelSceneControl::dragRubberBand(const ZelXGesturePoint &point)
{
    m_selectedManager->updateRubberBand(point.pos());
    setTmpSelectedData(getShapesTouching(m_selectedManager->rubberBandRect()));
}

void ZelSceneControl::scaleTo(QPointF scenePoint)
{
    if (!m_shapeHandles)
        return;
    m_operate->scaleShapes(getOperatingData(), getSelectedRange(), m_shapeHandles->getHitCorner(), scenePoint, false);
    updateRange();
    checkScaleAlignPause(scenePoint);
}

// Release

void ZelSceneControl::mouseReleaseSelect(const ZelXGesturePoint &point)
{
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    const ControlStatus status = m_status;
    const bool isSingle = getOperatingData().size() == 1;
    m_selectedManager->removeRubberBand();
    m_guides->hideAlignIndicators();
    m_isPressed = false;
    // A drag ends wherever the pointer is.
    m_operate->finishAll();
    switch (status) {
    case StatusRubberBand:
        releaseRubberBand(scenePoint);
        break;
    case StatusMoving:
        releaseMoving(scenePoint);
        break;
    case StatusScaling:
        secondaryEditorBuriedPoint(BuriedPointManager::EditScaleByCorner);
        break;
    case StatusGroupCornerDragging:
        if (m_groupHandles)
            m_groupHandles->endDragCorner(scenePoint);
        secondaryEditorBuriedPoint(BuriedPointManager::EditDragAnchor);
        break;
    case StatusRotating:
        if (m_groupHandles)
            m_groupHandles->endRotate(m_shownRotation);
        secondaryEditorBuriedPoint(BuriedPointManager::EditRotate, {{QStringLiteral("degrees"), m_shownRotation}});
        break;
    default:
        if (!releaseClick(scenePoint))
            return;
        break;
    }
    m_isCopyDrag = false;
    setCurrentStatus(m_selected.isEmpty() ? StatusNone : StatusSelected);
    updateRange();
    showContextMenu();
    updateContextMenu();
    // In a selection of several the click has only chosen one.
    if (status == StatusMovePressed && !m_isCtrlPress && isSingle && !menuContainsPt(scenePoint) &&
        !menuButtonContainsPt(scenePoint))
        playClickedCard();
}

void ZelSceneControl::playClickedCard()
{
    const QList<ZelXShape *> &items = getOperatingData();
    auto *card = items.size() == 1 ? dynamic_cast<ZelXCard *>(items.first()) : nullptr;
    if (card && m_view->getAVMngr())
        m_view->getAVMngr()->play(card);
}

/** The pointer was not dragged. False when a text is being edited, which goes on. */
bool ZelSceneControl::releaseClick(QPointF scenePoint)
{
    if (menuContainsPt(scenePoint))
        return true;
    if (menuButtonContainsPt(scenePoint)) {
        openContextMenu(true);
        secondaryEditorBuriedPoint(BuriedPointManager::EditUnfold);
        return true;
    }
    if (m_view->getCurrentEditingText())
        return false;
    if (m_status == StatusRubberBandPressed) {
        releaseRubberBand(scenePoint);
    } else if (m_status == StatusCtrlPressed) {
        const QList<ZelXShape *> items = stillOnBoard(m_ctrlItems);
        const QList<ZelXShape *> pressed = stillOnBoard({m_ctrlPressedShape});
        setSelectedData(toggled(items, pressed), true);
    } else if (m_status == StatusMovePressed && !m_isCtrlPress) {
        // Of several selected items the clicked one remains.
        ZelXShape *clicked = m_selectedManager->pressedShape();
        if (clicked && clicked->getType() != ShapeText)
            setSelectedData({clicked}, true);
    }
    return true;
}

/** Selects what the band has caught or, after a mere click, what lies under the pointer. Ctrl adds and takes away. */
void ZelSceneControl::releaseRubberBand(QPointF scenePoint)
{
    QList<ZelXShape *> caught = m_unlocked.isEmpty() ? m_locked : m_unlocked;
    if (caught.isEmpty()) {
        if (ZelXShape *top = getTopShapeAt(scenePoint, true))
            caught.append(top);
    }
    const QList<ZelXShape *> items = toggled(stillOnBoard(m_ctrlItems), caught);
    if (!items.isEmpty() || !m_selected.isEmpty())
        setSelectedData(items, true);
}

void ZelSceneControl::releaseMoving(QPointF scenePoint)
{
    if (!isCtrlDown() || m_isCopyDrag || !m_ctrlItems.isEmpty())
        return;
    if (ZelXShape *top = getTopShapeAt(scenePoint, true))
        setSelectedData(toggled(getOperatingData(), {top}), true);
}

void ZelSceneControl::stopOperation()
{
    m_operate->finishAll();
    if (m_groupHandles)
        m_groupHandles->stop();
    m_isPinching = false;
    m_isPressed = false;
    setCurrentStatus(m_selected.isEmpty() ? StatusNone : StatusSelected);
    m_guides->hideAlignIndicators();
    updateRange();
}

// What a press remembers may leave the board before the release.

ZelSceneControl::ShapeRefs ZelSceneControl::remember(const QList<ZelXShape *> &items)
{
    ShapeRefs refs;
    for (const ZelXShape *shape : items)
        refs.append(shape->getShapeObj());
    return refs;
}

QList<ZelXShape *> ZelSceneControl::stillOnBoard(const ShapeRefs &refs) const
{
    QList<ZelXShape *> items;
    for (const QPointer<ZelXShapeObj> &ref : refs) {
        if (ref && isOnBoard(ref->shape()))
            items.append(ref->shape());
    }
    return items;
}
