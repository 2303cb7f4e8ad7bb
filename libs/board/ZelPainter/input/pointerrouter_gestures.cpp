// What comes before a point: whether its gesture may start, and how the points are taken out of it.

#include "input/pointerrouter.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelgestureprepareevent.h"
#include "ZelTouchSupport/zelmultiwrittinggesture.h"
#include "ZelTouchSupport/zelpaintererasergesture.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zeltwofingerboxselectgesture.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsview.h"

#include <QGestureEvent>

#include <utility>

namespace {

// The cast is not checked, so Gesture must be the class registered for that type. Null when the
// event does not carry the gesture; the callers pass that on or test for it.
template <typename Gesture>
Gesture *gestureOf(QGestureEvent *event, int type)
{
    return static_cast<Gesture *>(event->gesture(ZelGesture::type(type)));
}

} // namespace

// Answers only through the flags of the event. A gesture type without a case keeps the acceptance
// it came with and still gets the tablet flag at the end.
void PointerRouter::prepare(ZelGesturePrepareEvent *event)
{
    const QPoint start = event->startPoint().toPoint();
    const bool mayDraw = m_view.getHasAuthority();
    switch (event->gestureType()) {
    case ZelGesture::PalmEraser:
    case 8:
    case 16:
        if (!mayDraw)
            event->setAccepted(false);
        break;
    case ZelGesture::Drawing:
        // Without authority the stroke is refused outright. With the view tool and a touch that is
        // not thin it is refused too, but the second flag leaves the event a way to accept it when
        // it is not a normal draw.
        if (!mayDraw) {
            event->setAccepted(false);
        } else if (m_view.inputMode() == ZelPainterBase::ModeView && !ZelTouch::isThinTouch()) {
            event->setAccepted(false);
            event->setAcceptIfNotNormalDraw(true);
        }
        break;
    case 64:
    case 128:
        if (!mayDraw)
            event->setAccepted(false);
        // Asked whether or not the user may draw: an operation under the start point turns single
        // scrolling off in both cases.
        if (m_view.hasOperate(start))
            event->setSingleScrollDisabled(true);
        break;
    case ZelGesture::Pinch:
        if (!mayDraw) {
            event->setAccepted(false);
        } else if (!m_control) {
            // Without a scene control there is no selected range to compare with. Leaving here
            // keeps both the acceptance and the tablet flag as they came.
            return;
        } else {
            // The start point is global while the range is in scene coordinates, hence the two
            // mappings. A pinch is taken only when it begins inside the selected range.
            event->setAccepted(m_control->getSelectedRange().contains(m_view.mapToScene(m_view.mapFromGlobal(start))));
        }
        break;
    case ZelGesture::TwoFingerSelect:
        // Nothing is selected with the view tool: the first finger goes on dragging the page.
        event->setAccepted(m_view.inputMode() != ZelPainterBase::ModeView);
        // Runs even if the line above has refused the gesture. The helper makes its own test of
        // the tool, so with the view tool it still ends a pending selection.
        prepareTwoFingerSelect(start);
        break;
    default:
        break;
    }
    // Without an input manager no area counts as being selected, and the tool alone decides: the
    // flag is false for ModePen and true for the others.
    const bool isAreaSelecting =
        m_input && m_input->isAreaSelecting(m_view.mapToScene(m_view.viewport()->mapFromGlobal(start)));
    event->setSimpleForTablet(m_view.inputMode() != ZelPainterBase::ModePen && !isAreaSelecting);
}

// Drops the old selection before two fingers make a new one. It leaves everything alone when the
// start point lies on an operation, or when there is neither the select tool nor a pending
// selection.
void PointerRouter::prepareTwoFingerSelect(const QPoint &start)
{
    SelectedManager *selected = selectedManager();
    const bool isSelectTool = m_view.inputMode() == ZelPainterBase::ModeSelect;
    const bool isTemporary = selected && selected->isSelectionPending();
    if ((!isSelectTool && !isTemporary) || m_view.hasOperate(start))
        return;
    m_view.clearSelectedItems();
    if (isSelectTool)
        return;
    // Only a pending selection gets this far. It goes back to the paint mode of the current board
    // tool; without a tool the input mode stays, but the pending state still ends.
    if (const BoardToolBase *tool = m_view.getBoardToolNew())
        m_view.setInputMode(tool->getPaintMode());
    // The pointer cannot be null here: with the select tool the method has returned already, and
    // isTemporary is true only with a manager.
    selected->setSelectionPending(false);
}

// Hands each gesture in the event to its own method. Points of drawing and erasing go first, and
// the tool is read after them, so a change of tool made on the way already counts for the box
// selection.
void PointerRouter::processGestureEvent(QGestureEvent *event)
{
    if (auto *drawing = gestureOf<ZelPainterMouseGesture>(event, ZelGesture::Drawing))
        startDrawByGesture(drawing);
    if (auto *palm = gestureOf<ZelPainterEraserGesture>(event, ZelGesture::PalmEraser))
        startEraseByGesture(palm);
    const Board::PaintMode mode = m_view.inputMode();
    // The gesture may be null, and is passed on all the same: that is how selectByTwoFingers
    // learns that a rectangle still on show has to go.
    if (mode == ZelPainterBase::ModeSelect || mode == ZelPainterBase::ModePen || mode == ZelPainterBase::ModeText)
        selectByTwoFingers(gestureOf<ZelTwoFingerBoxSelectGesture>(event, ZelGesture::TwoFingerSelect));
    startMultiWritting(gestureOf<ZelMultiWrittingGesture>(event, ZelGesture::MultiWriting));
}

void PointerRouter::startDrawByGesture(ZelPainterMouseGesture *gesture)
{
    const QVector<ZelXGesturePoint> points = gesture->genData(false);
    for (const ZelXGesturePoint &point : points) {
        // When a pen is lifted, the acceleration is ended before the release point itself is
        // drawn. Points of other types skip this step.
        if (point.type() == GesturePen && point.status() == PointRelease) {
            m_view.revertHiteVisionSDKAccelerate();
            m_view.accelerateCurve(0);
        }
        m_view.drawGeometry(point);
    }
}

void PointerRouter::startEraseByGesture(ZelPainterEraserGesture *gesture)
{
    if (BuriedPointManager *tracker = m_view.usageTracker())
        tracker->setEraseType(1);
    // The selection goes once, at the start of the gesture and before its first point is drawn,
    // and stays if something is held.
    if (gesture->state() == Qt::GestureStarted && !isSomethingHeld())
        m_view.clearSelectedItems();
    // The panel hears of one change for each event at most.
    bool isPanelTold = false;
    const QVector<ZelXGesturePoint> points = gesture->genData(m_view.viewport());
    for (const ZelXGesturePoint &point : points) {
        // A press is announced before its point is drawn, a release after it, so the panel is told
        // of the erasing before the first point and of its end after the last.
        if (!isPanelTold && point.status() == PointPress) {
            isPanelTold = true;
            m_view.accelerateCurveMiscStatus(true, false);
        }
        m_view.drawGeometry(point);
        if (!isPanelTold && point.status() == PointRelease) {
            isPanelTold = true;
            m_view.accelerateCurveMiscStatus(false, false);
        }
    }
}

void PointerRouter::startMultiWritting(ZelMultiWrittingGesture *gesture)
{
    if (!gesture)
        return;
    const QVector<ZelXGesturePoint> points = gesture->getData();
    for (const ZelXGesturePoint &point : points)
        m_view.drawGeometry(point);
}

/** Follows the two fingers with a rectangle. Every other gesture removes it. */
void PointerRouter::selectByTwoFingers(ZelTwoFingerBoxSelectGesture *gesture)
{
    SelectedManager *selected = selectedManager();
    if (!selected)
        return;
    const bool isBox = gesture && gesture->isSelectStatus();
    const bool goesOn = isBox && (gesture->state() == Qt::GestureStarted || gesture->state() == Qt::GestureUpdated);
    // Stores the new state and yields the old one in one step. Started: nothing was shown, so the
    // selection is cleared and a rectangle begins. Updated: the old rectangle is removed and a new
    // one drawn, without clearing again. Finished: the rectangle is removed and the items in it
    // are selected. Cancelled, or no gesture: it is only removed.
    const bool wasShown = std::exchange(m_isBoxSelectionShown, goesOn);
    if (wasShown)
        selected->removeRubberBand();
    if (goesOn) {
        if (!wasShown)
            m_view.clearSelectedItems();
        // Anew each time: both fingers move, and they may have started too close together for a rectangle.
        selected->startRubberBand(m_view.mapFromGlobal(gesture->globalPoint1()));
        selected->updateRubberBand(m_view.mapFromGlobal(gesture->globalPoint2()));
    } else if (isBox && gesture->state() == Qt::GestureFinished) {
        selectItemsInBox(gesture->globalPoint1(), gesture->globalPoint2());
    }
}

void PointerRouter::selectItemsInBox(const QPoint &global1, const QPoint &global2)
{
    // The view looks items up in viewport coordinates. The fingers come in no fixed order, so a
    // second one above or left of the first would give a negative size without normalized().
    const QRect box =
        QRect(m_view.viewport()->mapFromGlobal(global1), m_view.viewport()->mapFromGlobal(global2)).normalized();
    // The running operation ends even if the box then turns out to be empty.
    m_view.clearOperation();
    if (!m_control)
        return;
    // Items that merely touch the box count, they need not lie inside it. The scene control
    // reduces them to shapes; if none remain, nothing is selected and no use is tracked.
    const QList<ZelXShape *> shapes = m_control->deleteUIItem(m_view.items(QPolygon(box), Qt::IntersectsItemShape));
    if (shapes.isEmpty())
        return;

    m_control->setSelectedData(shapes, false);
    m_control->interruptTool();
    if (BuriedPointManager *tracker = m_view.usageTracker())
        tracker->trackUseSelect(2);
}
