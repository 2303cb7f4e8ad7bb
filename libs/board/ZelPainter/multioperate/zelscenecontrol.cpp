/*
 * Keeps the selection of a board as an unlocked and a locked list, plus a set of both for quick
 * lookups. A final selection goes through setSelectedData, that of an open rubber band through
 * setTmpSelectedData. Both let fillLists clean the input and compare it with the old lists, then
 * replace the handles, call updateRange and emit selectChanged. The lists hold plain pointers, so
 * removeDatas has to hear of shapes that leave the board, and updateLockStatus of locks that have
 * changed.
 */
#include "multioperate/zelscenecontrol.h"

#include "ZelPainterBase/boardtools.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/achoritemmanager.h"
#include "multioperate/graphicsitemalignmgr.h"
#include "multioperate/itemzvaluehelper.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "statistics/buriedpointmanager.h"
#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"

#include <QGraphicsSceneMouseEvent>
#include <QPainterPath>

#include <algorithm>

namespace {

/** How far the selection reaches beyond its range, for the pointer and for what is painted. */
constexpr double HitMargin = 6;
// Must not be less than HitMargin: Qt looks for hits within boundingRect only, so a shape reaching
// beyond it would miss presses at its rim.
constexpr double PaintMargin = 10;

} // namespace

// The selected manager and the guides receive this object before the body has run, so their
// constructors cannot count on the frame lines, the menu or any connection made below.
ZelSceneControl::ZelSceneControl(ZelGraphicsScene *scene, ZelGraphicsView *view, QGraphicsItem *parent)
    : QGraphicsItem(parent)
    , m_scene(scene)
    , m_view(view)
    , m_selectedManager(new SelectedManager(this, view))
    , m_operate(std::make_unique<MultiOperate>(scene, view))
    , m_guides(std::make_unique<GraphicsItemAlignMgr>(scene, this))
{
    setFlag(ItemHasNoContents);
    setAcceptHoverEvents(false);
    QGraphicsItem::setZValue(double(ItemZValueHelper::sceneControlZValue()));
    // The array starts with undefined pointers, hence the loop by reference that fills each one.
    // The lines are child items and are deleted with this one; they take no buttons, so a press on
    // the frame goes to what lies beneath it.
    for (QGraphicsLineItem *&line : m_frame) {
        line = new QGraphicsLineItem(this);
        line->setAcceptedMouseButtons(Qt::NoButton);
        line->hide();
    }
    if (scene) {
        scene->addItem(this);
        connect(scene, &ZelGraphicsScene::signalFinishAll, this, &ZelSceneControl::finishAll);
    }
    if (view) {
        connect(view, &ZelPainterBase::ZelPainter::matrixChanged, this, &ZelSceneControl::updateSize);
        // Looked up once, so the page handler must already be a child of the view when the control
        // is made.
        const auto *pages = view->findChild<TurnPageHandler *>();
        connect(pages, &TurnPageHandler::currentPageChanged, this, &ZelSceneControl::currentPageChanged);
        // The buttons stay in sight.
        connect(pages, &TurnPageHandler::currentPageChanged, this, &ZelSceneControl::updateRange);
    }
    m_mattingManager = new MattingManager(this, scene);
    initContextMenu();
}

ZelSceneControl::~ZelSceneControl()
{
    // They own child items of this one, which would be gone before them.
    deleteHandles();
    // Both are QPointers, which are null if the object has already been deleted elsewhere, and
    // deleting null does nothing. The unique_ptr members go after this body, but still before the
    // QGraphicsItem base deletes the remaining child items.
    delete m_mattingManager;
    delete m_selectedManager;
}

// The item: Qt asks it for cursor and presses, its children are what is seen

QRectF ZelSceneControl::boundingRect() const
{
    // Null means that width and height are both 0. A flat line still counts: a range of 100 x 0 at
    // (0, 0) gives 120 x 20 at (-10, -10).
    const QRectF range = getSelectedRange();
    return range.isNull() ? QRectF() : range.adjusted(-PaintMargin, -PaintMargin, PaintMargin, PaintMargin);
}

QPainterPath ZelSceneControl::shape() const
{
    // Stays empty without a selection, so the item then catches no press. With one, a point 5
    // beside the range still hits, while one 8 beside it does not, although it lies within
    // boundingRect.
    QPainterPath path;
    const QRectF range = getSelectedRange();
    if (!range.isNull())
        path.addRect(range.adjusted(-HitMargin, -HitMargin, HitMargin, HitMargin));
    return path;
}

void ZelSceneControl::paint(QPainter *, const QStyleOptionGraphicsItem *, QWidget *) {}

/** Without this a text below the selection would take the press that moves it. */
void ZelSceneControl::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // The scene delivers the event as accepted. The base class ignores it for an item that is not
    // selectable, which passes it to the item below; leaving out that call keeps the press here.
    // While a text is being edited, presses are passed on even in a move.
    const bool isMovePress = m_status == StatusMovePressed || m_status == StatusMoving;
    if (!isMovePress || m_view->getCurrentEditingText())
        QGraphicsItem::mousePressEvent(event);
}

SelectedManager *ZelSceneControl::getSelectedManager() const
{
    return m_selectedManager;
}

MultiOperate *ZelSceneControl::getOperate() const
{
    return m_operate.get();
}

MattingManager *ZelSceneControl::getMattingManager() const
{
    return m_mattingManager;
}

AchorItemManager *ZelSceneControl::getAchorItemManager() const
{
    return m_shapeHandles;
}

SuperGraphicsAchorItemManager *ZelSceneControl::getSuperGraphicsAchorItemManager() const
{
    return m_groupHandles;
}

void ZelSceneControl::setCurrentStatus(ControlStatus status)
{
    if (status == m_status)
        return;
    // Has to come before the new status is stored: the bounds of the handles depend on it, and Qt
    // must be told before bounds change, or its index of the scene goes wrong.
    if (SelectionHandles *shown = handles())
        shown->prepareStatusChange();
    m_status = status;
}

// What is selected

void ZelSceneControl::setSelectedData(QList<ZelXShape *> items, bool track)
{
    // Whatever was dragged ends here, or the next drag would go on with it.
    m_operate->finishAll();
    m_isPinching = false;
    m_selectedManager->setPressedShape(nullptr);
    // They only tell what a rubber band has caught.
    for (ZelXShape *shape : qAsConst(m_locked))
        shape->removeSelectedSymbol();

    // A copy on purpose: getOperatingData returns a reference to one of the lists that fillLists
    // replaces in the next step.
    const QList<ZelXShape *> previous = getOperatingData();
    // fillLists stands first so that it runs in any case. If a band has already gathered A and B
    // and the final call brings the same two, it returns false, but the flag still makes the
    // selection count as new, so open popups close and the use is tracked.
    const bool isNew = fillLists(items) || m_isTmpSelection;
    m_isTmpSelection = false;
    deleteHandles();
    updateRange();
    if (m_selected.isEmpty()) {
        hideContextMenu();
        trackWrittenText(previous);
    } else {
        createHandles();
        // Comes after createHandles, so that the new handles, not the deleted ones, are told of a
        // change of status.
        setCurrentStatus(StatusSelected);
        if (isNew)
            m_contextMenu->hideAllPopups();
        showContextMenu();
        updateContextMenu();
        BuriedPointManager *tracker = m_scene->getBuriedPointManager();
        if (isNew && track && tracker)
            tracker->trackUseSelect(0);
    }
    updateCursorStyle();
    // A host may clear the board now.
    emit selectChanged(getSelectedRange());
}

/** The selection while a rubber band is dragged. It leaves the status alone, and shows which items are locked. */
void ZelSceneControl::setTmpSelectedData(const QList<ZelXShape *> &items)
{
    // Most steps of a band catch nothing new; leaving here spares them the rebuilding of handles
    // and menu.
    if (!fillLists(items))
        return;
    m_isTmpSelection = true;
    // fillLists has taken the symbol from the locked items of the step before, so only those
    // caught now carry it.
    for (ZelXShape *shape : qAsConst(m_locked))
        shape->addSelectedSymbol();
    deleteHandles();
    updateRange();
    if (!m_selected.isEmpty()) {
        createHandles();
        showContextMenu();
    }
    updateContextMenu();
    emit selectChanged(getSelectedRange());
}

/** Takes groups in place of their members, and each item once. False when the lists stay as they are. */
bool ZelSceneControl::fillLists(const QList<ZelXShape *> &items)
{
    QList<ZelXShape *> unlocked;
    QList<ZelXShape *> locked;
    QSet<const ZelXShape *> selected;
    selected.reserve(items.size());
    for (ZelXShape *item : items) {
        // A null entry stays null here and is skipped by the next check.
        ZelXShape *shape = item && item->isInGroup() ? item->getGroup() : item;
        if (!shape || !shape->canSelect() || !isOnBoard(shape))
            continue;
        // The set grows only for a shape it does not know yet. Three members of one group all turn
        // into that group: the first raises the count from 0 to 1 and is listed, the other two
        // leave it at 1 and are not.
        const int count = selected.size();
        selected.insert(shape);
        if (selected.size() > count)
            (shape->isLockAll() ? locked : unlocked).append(shape);
    }
    // The order counts too: the same items in another order are taken as a change.
    if (unlocked == m_unlocked && locked == m_locked)
        return false;
    for (ZelXShape *shape : qAsConst(m_locked))
        shape->removeSelectedSymbol();
    m_unlocked = unlocked;
    m_locked = locked;
    m_selected = selected;
    return true;
}

/** Another object may have taken the place of an item, with its id. */
bool ZelSceneControl::isOnBoard(const ZelXShape *shape) const
{
    // For graphics items the scene pointer is compared, which tells the object itself from a
    // successor with the same id. Other shapes can only be looked up in the scene.
    const auto *item = dynamic_cast<const QGraphicsItem *>(shape);
    return item ? item->scene() == m_scene : m_scene->existInScene(shape);
}

void ZelSceneControl::setSelectedAll()
{
    setSelectedData(m_scene->getAllShapes(), true);
}

void ZelSceneControl::interruptTool()
{
    if (m_selected.isEmpty() || m_view->inputMode() == ZelPainterBase::ModeSelect)
        return;
    // updateSelectedData reads this once the selection is empty, and then gives the view the mode
    // of its tool again.
    m_selectedManager->setSelectionPending(true);
    m_view->setInputMode(ZelPainterBase::ModeSelect);
}

void ZelSceneControl::clearSelectedItems()
{
    setSelectedData({}, true);
}

// Takes locked items as well. A point with nothing on it leaves the selection as it is.
void ZelSceneControl::clickSelect(QPointF scenePoint)
{
    if (ZelXShape *top = getTopShapeAt(scenePoint, true))
        setSelectedData({top}, true);
}

QList<ZelXShape *> ZelSceneControl::getOperateData() const
{
    QList<ZelXShape *> result;
    for (ZelXShape *shape : getOperatingData()) {
        if (const auto *group = dynamic_cast<const ZelXShapeGroup *>(shape))
            result.append(group->getShapes());
        else
            result.append(shape);
    }
    return result;
}

// With a group G of a and b, and a single c selected, this gives a, b, G, c, while getOperateData
// gives a, b, c.
QList<ZelXShape *> ZelSceneControl::getSelectedAllData() const
{
    QList<ZelXShape *> result;
    for (const ZelXShape *shape : getOperatingData()) {
        if (const auto *group = dynamic_cast<const ZelXShapeGroup *>(shape))
            result.append(group->getShapes());
    }
    return result + getOperatingData();
}

// Covers unlocked and locked items alike. The shape must not be null.
bool ZelSceneControl::isSelected(const ZelXShape *shape) const
{
    return m_selected.contains(shape->isInGroup() ? shape->getGroup() : shape);
}

QList<ZelXShape *> ZelSceneControl::getShapesTouching(const QRectF &band) const
{
    QPainterPath outline;
    outline.addRect(band);
    QList<ZelXShape *> result;
    for (ZelXShape *shape : m_scene->getShapesIn(band)) {
        // Null for a shape that is not a graphics item; such a shape counts only when it lies
        // wholly within the band.
        const auto *item = dynamic_cast<const QGraphicsItem *>(shape);
        // Outlines of ink are expensive: only items on the edge need theirs.
        if (band.contains(shape->getSceneRect()) || (item && item->collidesWithPath(item->mapFromScene(outline))))
            result.append(shape);
    }
    return result;
}

QList<ZelXShape *> ZelSceneControl::deleteUIItem(QList<QGraphicsItem *> items) const
{
    const ZelXShape *background = m_scene->getSkin();
    QList<ZelXShape *> result;
    QSet<const ZelXShape *> known;
    // The list must hold no null, since an item that is not a shape itself is asked for its group.
    for (QGraphicsItem *item : items) {
        auto *shape = dynamic_cast<ZelXShape *>(item);
        // The pieces of a pressure stroke.
        if (!shape)
            shape = dynamic_cast<ZelXShape *>(item->group());
        if (shape && shape != background && !known.contains(shape)) {
            known.insert(shape);
            result.append(shape);
        }
    }
    return result;
}

void ZelSceneControl::removeDatas(QList<ZelXShape *> items)
{
    QSet<const ZelXShape *> leaving;
    for (ZelXShape *shape : items) {
        leaving.insert(shape);
        if (auto text = dynamic_cast<ZelXText *>(shape))
            text->setUsageReportPending(false);
        if (shape == m_mattingManager->getPixmap())
            m_mattingManager->abortMatting(m_contextMenu.get());
    }
    if (m_status == StatusRubberBand) {
        // Somebody else has deleted them, and the band goes on.
        QList<ZelXShape *> caught = m_unlocked + m_locked;
        const auto isLeaving = [&leaving](const ZelXShape *shape) { return leaving.contains(shape); };
        caught.erase(std::remove_if(caught.begin(), caught.end(), isLeaving), caught.end());
        // setSelectedData would end the running operation and set StatusSelected, which would
        // break off the band.
        setTmpSelectedData(caught);
        return;
    }
    // When unlocked items leave, the locked ones of the selection are dropped with them.
    for (const QList<ZelXShape *> &list : {m_unlocked, m_locked}) {
        // The braces above copy the two lists, so setSelectedData may replace the members during
        // the loop. With A and B unlocked and C locked, removing A leaves B in rest, and B alone
        // is selected.
        QList<ZelXShape *> rest;
        std::copy_if(list.begin(), list.end(), std::back_inserter(rest),
                     [&leaving](const ZelXShape *shape) { return !leaving.contains(shape); });
        if (rest.size() != list.size()) {
            setSelectedData(rest, true);
            return;
        }
    }
}

void ZelSceneControl::deleteSelected()
{
    clickDelete();
}

void ZelSceneControl::updateLockStatus()
{
    QList<ZelXShape *> unlocked;
    QList<ZelXShape *> locked;
    for (const QList<ZelXShape *> &list : {m_unlocked, m_locked}) {
        for (ZelXShape *shape : list)
            (shape->isLockAll() ? locked : unlocked).append(shape);
    }
    // Or-ed in, so that a mark set earlier and not yet dealt with survives. The set of selected
    // items needs no update, as items only change between the lists.
    m_areHandlesStale |= unlocked.size() != m_unlocked.size();
    m_unlocked = unlocked;
    m_locked = locked;
}

void ZelSceneControl::updateLockedSelectedSymbol(ZelXShape *shape)
{
    // The lists hold groups rather than their members, so the symbol is taken from the group.
    if (isSelected(shape))
        (shape->isInGroup() ? shape->getGroup() : shape)->removeSelectedSymbol();
}

ZelXShape *ZelSceneControl::getTopShapeAt(QPointF scenePoint, bool includeLocked) const
{
    const ZelXShape *background = m_scene->getSkin();
    // The first match wins. The lock is asked of the shape that was hit, before its group takes
    // its place.
    for (ZelXShape *shape : itemsAtScenePoint(m_scene, scenePoint)) {
        if (shape != background && (includeLocked || !shape->isLockAll()))
            return shape->isInGroup() ? shape->getGroup() : shape;
    }
    return nullptr;
}

ZelXShape *ZelSceneControl::getTopItem(const QList<ZelXShape *> &items)
{
    // With isBelow as the order, the largest element is the topmost one. An empty list yields its
    // end, which must not be dereferenced.
    const auto top = std::max_element(items.begin(), items.end(), ZelXShape::isBelow);
    return top == items.end() ? nullptr : *top;
}

void ZelSceneControl::updateUI(ZelXShape *shape)
{
    // A stale range is already due for renewal, so further changes before that need no lookup and
    // no second call.
    if (!m_isRangeStale && isSelected(shape))
        updateRange();
}

// Without force, a selection is refreshed only at rest, in StatusSelected, so a running drag or
// band is left alone.
void ZelSceneControl::updateSelectedData(bool force)
{
    if (m_selected.isEmpty()) {
        if (!m_selectedManager->isSelectionPending())
            return;
        // The selection that interrupted a tool is gone: back to the tool.
        if (const BoardToolBase *tool = m_view->getBoardToolNew())
            m_view->setInputMode(tool->getPaintMode());
        // Cleared even if the view has no tool, so that the return is tried once per interruption.
        m_selectedManager->setSelectionPending(false);
        m_view->setCursorStyle();
    } else if (force || m_status == StatusSelected) {
        updateRange();
        if (!m_view->getCurrentEditingText()) {
            showContextMenu();
            updateContextMenu();
        }
    }
}
