// Frame and handles around the selection: which ones show, where, and what they do to the pointer.

#include "multioperate/achoritemmanager.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <QPainterPath>
#include <QPen>

namespace {

constexpr double FrameWidth = 0.5;

// A null range stands for "nothing yet", so the first rectangle is taken as it is and the origin
// is not drawn into the union.
QRectF unitedRange(const QRectF &range, const QRectF &rect)
{
    return range.isNull() ? rect : range.united(rect);
}

} // namespace

// Worked out only when asked for after updateRange(), and kept until the next call of it. Whoever
// moves or resizes items must call updateRange(), or the old rectangle is returned. Items that are
// not on the board are left out; if none is left the range is null, and placeFrame() hides the
// frame.
QRectF ZelSceneControl::getSelectedRange() const
{
    if (m_isRangeStale) {
        m_isRangeStale = false;
        m_range = QRectF();
        for (ZelXShape *shape : getOperatingData()) {
            if (isOnBoard(shape))
                m_range = unitedRange(m_range, shape->getSceneRect());
        }
    }
    return m_range;
}

void ZelSceneControl::updateRange()
{
    // No notice to the scene, which would repaint the whole band: nothing is painted in the range itself.
    m_isRangeStale = true;
    // One step of a drag comes here once for each of its items.
    if (!m_isFrameStale) {
        m_isFrameStale = true;
        // Queued, so that many changes in one go lead to a single update once control is back in
        // the event loop. Whoever needs the handles in place earlier calls followSelection()
        // directly; the queued call then finds the flag cleared and returns.
        QMetaObject::invokeMethod(this, &ZelSceneControl::followSelection, Qt::QueuedConnection);
    }
}

/** Brings everything around the selection up to date. */
void ZelSceneControl::followSelection()
{
    if (!m_isFrameStale)
        return;
    // Cleared before the work, so that a change made during it queues another update instead of
    // being missed.
    m_isFrameStale = false;
    // Other items may be left to move now. A drag keeps the handles with which it began.
    if (m_areHandlesStale && m_status == StatusSelected) {
        // The old handles must go first: createHandles() sets only one of the two pointers, and
        // handles() prefers the one for a group.
        deleteHandles();
        createHandles();
    }
    // The order counts: the buttons are placed by the range, and the menu is placed by the anchor
    // of the handles, which must have moved before it.
    placeFrame();
    updateButtons(true);
    updateContextMenuPos();
}

void ZelSceneControl::placeFrame()
{
    const QRectF range = getSelectedRange();
    // A group turns into new items at each step, and its frame would jump about.
    const bool isShown = !range.isNull() && !(m_groupHandles && m_status == StatusRotating);
    // Red marks a locked selection, grey any other.
    const QPen pen(isLockAll() ? QColor(255, 0, 0) : QColor("#AAAAAA"), FrameWidth);
    // One line for each entry of m_frame, which must not hold more than these four. A level line
    // has a range without height but still with a width, so it is not null and its frame shows.
    const QLineF sides[] = {{range.topLeft(), range.topRight()},
                            {range.topRight(), range.bottomRight()},
                            {range.bottomRight(), range.bottomLeft()},
                            {range.bottomLeft(), range.topLeft()}};
    for (size_t i = 0; i < m_frame.size(); ++i) {
        m_frame[i]->setPen(pen);
        m_frame[i]->setLine(sides[i]);
        m_frame[i]->setVisible(isShown);
    }
}

// Null when neither kind exists, for example without a selection, so callers have to test the
// result.
SelectionHandles *ZelSceneControl::handles() const
{
    if (m_groupHandles)
        return m_groupHandles;
    return m_shapeHandles;
}

void ZelSceneControl::deleteHandles()
{
    // At most one of the two exists, and deleting a null pointer does nothing.
    delete m_groupHandles;
    delete m_shapeHandles;
}

void ZelSceneControl::createHandles()
{
    m_areHandlesStale = false;
    const QList<ZelXShape *> &items = getOperatingData();
    // Only a group selected alone gets the handles made for groups. A group among other items is
    // handled like any item, and an empty selection gets no handles.
    auto *group = items.size() == 1 ? dynamic_cast<ZelXShapeGroup *>(items.first()) : nullptr;
    if (group)
        m_groupHandles = new SuperGraphicsAchorItemManager(group, m_view, this);
    else if (!items.isEmpty())
        m_shapeHandles = new AchorItemManager(this, m_view, this, items);
}

void ZelSceneControl::updateButtons(bool withVisibility)
{
    if (withVisibility)
        updateButtonsUI();
    updateButtonsPos();
}

void ZelSceneControl::updateButtonsPos()
{
    if (SelectionHandles *shown = handles())
        shown->updatePosition(getSelectedRange());
}

void ZelSceneControl::updateButtonsUI()
{
    // hideButtons(), showMenuButton() and the methods that choose the buttons use handles()
    // without a test of their own. They rely on this one.
    if (!handles())
        return;
    const QList<ZelXShape *> &items = getOperatingData();
    if (items.isEmpty())
        hideButtons();
    else if (items.size() == 1)
        updateSingleSelectedButtons(items);
    else
        updateMultipleSelectedButtons();
}

void ZelSceneControl::hideButtons()
{
    handles()->hideMenuButton();
    handles()->hideCorners();
    handles()->hideRotateButton();
}

void ZelSceneControl::showMenuButton()
{
    // While a text is being edited the menu button is hidden, unless the view shows the menu
    // together with texts.
    if (getContextMenu() && (!m_view->getCurrentEditingText() || m_view->showsMenuWithTexts()))
        handles()->showMenuButton();
    else
        handles()->hideMenuButton();
}

void ZelSceneControl::updateSingleSelectedButtons(const QList<ZelXShape *> &items)
{
    if (m_scene->hasTeacherAuthority())
        updateTeacherButtons(items.first());
    else
        updateStudentButtons(items.first());
}

// Chooses the buttons for a single item. Students get here too, once updateStudentButtons() has
// ruled out a locked item.
void ZelSceneControl::updateTeacherButtons(ZelXShape *shape)
{
    const int type = shape->getType();
    if (type == ShapeGradeSticker) {
        // Keeps isDrawingMenu() false for as long as the item has no menu button.
        m_showMenu = false;
        hideButtons();
        return;
    }
    // Ink can be scaled but not turned: a stroke that can be resized and whose size is not locked
    // shows its corners and no rotate button.
    const bool isInk = type == ShapeStroke || type == ShapePressureStroke || type == ShapeHighlighter;
    const bool isMenuOnly = type == ShapeText || type == ShapeAudio || type == ShapeVideo;
    showMenuButton();
    // A locked size takes away the corners and the rotate button alike, while the menu button
    // stays, through which the size can be unlocked again.
    if (shape->canResize() && !shape->isLockSize() && !isMenuOnly)
        handles()->showCorners();
    else
        handles()->hideCorners();
    if (shape->canRotate() && !shape->isLockSize() && !isMenuOnly && !isInk)
        handles()->showRotateButton();
    else
        handles()->hideRotateButton();
}

/** What is locked belongs to the teacher. */
void ZelSceneControl::updateStudentButtons(ZelXShape *shape)
{
    if (shape->isLockAll()) {
        m_showMenu = false;
        hideButtons();
        return;
    }
    updateTeacherButtons(shape);
}

void ZelSceneControl::updateMultipleSelectedButtons()
{
    if (isLockAll() && !m_scene->hasTeacherAuthority()) {
        m_showMenu = false;
        hideButtons();
        return;
    }
    // Corners and rotate button are left as they are for several items; only the menu button
    // depends on the editing.
    showMenuButton();
}

void ZelSceneControl::updateSize()
{
    // Open popups would stay behind at the old place, as the menu moves along once the new range
    // is followed.
    m_contextMenu->hideAllPopups();
    updateRange();
}

bool ZelSceneControl::hasOperate(QPointF scenePoint)
{
    // An update may still be waiting in the event loop. Without this the point would be tested
    // against handles at their old place.
    followSelection();
    SelectionHandles *shown = handles();
    if (shown && (shown->cornerContains(scenePoint) || shown->rotateButtonContains(scenePoint) ||
                  shown->menuButtonContains(scenePoint)))
        return true;
    return containsInMove(scenePoint) || menuContainsPt(scenePoint);
}

/** Where a press takes the selection. */
bool ZelSceneControl::containsInMove(QPointF scenePoint) const
{
    // The shape is in the coordinates of this item, the point in those of the scene.
    return shape().contains(mapFromScene(scenePoint));
}

void ZelSceneControl::updateCursorStyle()
{
    const bool isTurnedOrScaled =
        m_status == StatusScaling || m_status == StatusRotating || m_status == StatusGestureScale;
    // Locked items get no move cursor, and during a turn or a pinch the cursor set here is taken
    // back. Everywhere else it tells whether a press would edit text or move the selection.
    if (!isLockAll() && !isTurnedOrScaled) {
        const QCursor wanted =
            m_view->getCurrentEditingText() ? ZelPainterHelper::getTextCursor() : ZelPainterHelper::getMoveCursor();
        // Qt looks for the item under the pointer whenever a cursor is set.
        if (!hasCursor() || cursor() != wanted)
            setCursor(wanted);
    } else if (!m_selectedManager->isAreaSelectPending() && hasCursor()) {
        unsetCursor();
    }
}
