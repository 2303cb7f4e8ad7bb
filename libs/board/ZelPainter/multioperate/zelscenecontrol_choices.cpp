// What the user chooses in the floating menu, done to the selected items.

#include "ZelPainterBase/paintparam.h"
#include "commands/newcommands/commandheader.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectionhandles.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

namespace {

// Codes of the shape catalogue
constexpr int Arrow = 1003;
constexpr int PartialCircle = 2316;

/** Records carry widths and sizes in 8 bits. */
bool isWidth(int value)
{
    // 0 and 256 are refused alike: cut down to 8 bits, 256 would come back as 0. Both
    // clickBorderWidth() and clickFontSize() ask here before they touch anything.
    return value >= 1 && value <= 255;
}

/** Null unless one arrow is all that changes. */
ZelXShapeGroup *singleArrow(const QList<ZelXShape *> &items)
{
    // The size is tested first because first() must not be called on an empty list. The cast gives
    // null for an item that is no group.
    auto *group = items.size() == 1 ? dynamic_cast<ZelXShapeGroup *>(items.first()) : nullptr;
    return group && group->getShapeLibType() == Arrow ? group : nullptr;
}

} // namespace

/** One step of the user on the selection, which is unlocked for it. */
template <typename Edit>
void ZelSceneControl::editSelection(int operation, Edit edit)
{
    if (m_selected.isEmpty())
        return;
    // Comes before the edit, since unlocking moves items from one list to the other and can narrow
    // the selection. That is why the edits fetch their items inside the lambda and not before the
    // call. The unlocking is also counted as an operation of its own.
    if (isLockAll())
        clickLockAll(false);
    edit();
    // The range is only marked as stale here and the frame follows later, but the menu is filled
    // again at once and so has to come after the edit.
    updateRange();
    updateContextMenu();
    secondaryEditorBuriedPoint(operation);
}

void ZelSceneControl::clickBorderColor(QColor color)
{
    editSelection(BuriedPointManager::EditColor, [&] {
        if (const ZelXShapeGroup *arrow = singleArrow(getOperatingData()))
            m_operate->changeLineAndFillColor(arrow->getShapes(), color); // its head is filled
        else
            m_operate->changeLineColor(getOperateData(), color);
    });
}

void ZelSceneControl::clickBorderWidth(int width)
{
    // Tested outside editSelection(), so that a refused width neither unlocks the items nor gets
    // counted.
    if (!isWidth(width))
        return;
    editSelection(BuriedPointManager::EditLineWidth, [&] {
        if (ZelXShapeGroup *arrow = singleArrow(getOperatingData()))
            changeArrowWidth(arrow, width);
        else
            m_operate->changeLineWidth(getOperateData(), width);
    });
}

/** Its head grows with the line: the shape kit draws the arrow anew. */
void ZelSceneControl::changeArrowWidth(ZelXShapeGroup *group, int width)
{
    // Nothing is drawn anew for an equal width, though editSelection() still refreshes the menu
    // and counts the choice.
    if (width == group->getPenWidth())
        return;
    const QPointF origin(group->getX(), group->getY());
    // Origin and corners are copied before the first phase, so that all three phases work on the
    // same geometry, whatever happens to the group in between.
    const QVector<shapeGroupCorner> corners = group->getCorners();
    m_view->processShape(origin.x(), origin.y(), group, 0, corners, Board::PhaseStart);
    // The start phase still sees the old width, the running and finished phases see the new one.
    // Keep the setter between them.
    group->setPenWidth(width);
    m_view->processShape(origin.x(), origin.y(), group, 0, corners, Board::PhaseRunning);
    m_view->processShape(origin.x(), origin.y(), group, 0, corners, Board::PhaseFinished);
}

void ZelSceneControl::clickLineStyle(LineStyle style)
{
    editSelection(BuriedPointManager::EditLineStyle, [&] { m_operate->changeLineStyle(getOperateData(), style); });
}

void ZelSceneControl::clickFillColor(QColor color)
{
    editSelection(BuriedPointManager::EditFillColor, [&] {
        // Groups are taken apart, because the fill goes to single shapes. Of a PartialCircle only
        // the arcs are taken: a rectangle selected together with such a group of one arc and two
        // lines gives two items, the rectangle and the arc.
        QList<ZelXShape *> items;
        for (ZelXShape *item : getOperatingData()) {
            const auto *group = dynamic_cast<ZelXShapeGroup *>(item);
            if (!group) {
                items += item;
                continue;
            }
            for (ZelXShape *member : group->getShapes()) {
                if (group->getShapeLibType() != PartialCircle || member->getType() == ShapeArc)
                    items += member;
            }
        }
        m_operate->changeFillColor(items, color);
    });
}

void ZelSceneControl::clickFontColor(QColor color)
{
    // A text that is just being inserted is changed directly, without a command from m_operate,
    // without unlocking and without being counted. The selection doesn't matter in this case.
    if (ZelXShape *text = m_view->getInsertText()) {
        if (m_view->showsMenuWithTexts())
            m_scene->getPaintParam()->setTextColor(color);
        text->setLineColor(color);
        updateRange();
        m_contextMenu->updateFontColorItem(text);
        return;
    }
    editSelection(BuriedPointManager::EditColor, [&] { m_operate->changeFontColor(getOperatingData(), color); });
}

void ZelSceneControl::clickFontSize(int size)
{
    // Guards both ways below, the inserted text as well as the selection.
    if (!isWidth(size))
        return;
    if (ZelXShape *text = m_view->getInsertText()) {
        if (m_view->showsMenuWithTexts())
            m_scene->getPaintParam()->setTextFontSize(size);
        text->changePenWidth(size);
        updateRange();
        updateContextMenu();
        return;
    }
    editSelection(BuriedPointManager::EditFontSize, [&] { m_operate->changeFontSize(getOperatingData(), size); });
}

/** The command itself has moved the items to the other list, and the menu has followed. */
template <typename Lock>
void ZelSceneControl::changeLocks(int operation, Lock change)
{
    // Kept as a copy: the change moves items between the lists, and the mixed case selects exactly
    // these afterwards.
    const QList<ZelXShape *> items = getOperateData();
    // Has to be read before the change. With two unlocked items and one locked, locking the two
    // empties the unlocked list, and a later test would no longer find a mixture.
    const bool isMixed = !m_unlocked.isEmpty() && !m_locked.isEmpty();
    change(items);
    if (isMixed)
        setSelectedData(items, false); // what was locked before is not meant any more
    else
        updateCursorStyle();
    secondaryEditorBuriedPoint(operation);
}

void ZelSceneControl::clickLockAll(bool lock)
{
    changeLocks(lock ? BuriedPointManager::EditLock : BuriedPointManager::EditUnlock,
                [&](const QList<ZelXShape *> &items) { m_operate->setShapesLockAll(items, lock); });
}

void ZelSceneControl::clickLockSize(bool lock)
{
    changeLocks(lock ? BuriedPointManager::EditLockSize : BuriedPointManager::EditUnlockSize,
                [&](const QList<ZelXShape *> &items) { m_operate->setShapesLockSize(items, lock); });
}

void ZelSceneControl::clickCopy()
{
    // When nothing was copied the old selection stays. Otherwise the copies take its place, so the
    // next step of the user applies to them.
    const QList<ZelXShape *> copies = m_operate->copyShapes(getOperatingData());
    if (!copies.isEmpty())
        setSelectedData(copies, true);
}

void ZelSceneControl::clickClose()
{
    // For a text still being inserted, closing gives up the insertion and the selection. The menu
    // itself is not closed here, and nothing is counted.
    if (m_view->getInsertText()) {
        m_view->clearOperation();
        clearSelectedItems();
        return;
    }
    if (m_view->getCurrentEditingText())
        m_scene->clearFocus(); // ends the editing
    setCurrentStatus(StatusSelected);
    m_contextMenu->setTextFocus(nullptr);
    // The closed state is stored in the scene too, so initContextMenu() doesn't open the menu of a
    // new control by itself. clickMenuButton() brings it back.
    closeContextMenu(true);
    updateButtons(true);
    secondaryEditorBuriedPoint(BuriedPointManager::EditFold);
}

void ZelSceneControl::onClickMatting()
{
    if (m_selected.isEmpty())
        return;
    // One item is enough: showMenuItems() offers this button only when a single item is selected.
    m_mattingManager->matting(getOperatingData().first());
    secondaryEditorBuriedPoint(BuriedPointManager::EditMatting);
}
