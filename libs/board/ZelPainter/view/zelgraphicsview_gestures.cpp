/*
 * Turns recognised gestures into drawing, erasing and selecting on the board, and the steps of a
 * knob into page turns. processGestureEvent() takes the gestures out of one event and hands each
 * to its handler; those for pen, palm and multi-writing feed their points one by one to
 * drawGeometry(). The two-finger selection instead keeps a rectangle from event to event, with
 * m_isBoxSelectionShown as its memory, and selects shapes when the fingers lift. Palm gestures are
 * grabbed either on the viewport or on a proxy widget that stands in for it. The knob takes a path
 * of its own, through checks on scene, page count and rights.
 */
#include "zelgraphicsview.h"

#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zelmultiwrittinggesture.h"
#include "ZelTouchSupport/zelpaintererasergesture.h"
#include "ZelTouchSupport/zelpaintermousegesture.h"
#include "ZelTouchSupport/zeltwofingerboxselectgesture.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QGestureEvent>

#include <utility>

namespace {

/** What a knob turns in one step, in pages. */
constexpr double KnobStep = 0.1;

// The cast is unchecked, so Gesture must be the class that belongs to the type number. A gesture
// missing from the event comes back as null.
template <typename Gesture>
Gesture *gestureOf(QGestureEvent *event, int type)
{
    return static_cast<Gesture *>(event->gesture(ZelGesture::type(type)));
}

} // namespace

// One event may carry several gestures, so these are separate tests and not alternatives. The
// result is true even if none of them was found.
bool ZelGraphicsView::processGestureEvent(QGestureEvent *event)
{
    if (auto *drawing = gestureOf<ZelPainterMouseGesture>(event, ZelGesture::Drawing))
        startDrawByGesture(drawing);
    if (auto *palm = gestureOf<ZelPainterEraserGesture>(event, ZelGesture::PalmEraser)) {
        if (BuriedPointManager *tracker = usageTracker())
            tracker->setEraseType(1);
        clearSelectedItems();
        startEraseByGesture(palm);
    }
    // The handler is called in these modes even without such a gesture: the null it then gets is
    // what takes down a rectangle left from the last event.
    const Board::PaintMode mode = inputMode();
    if (mode == ZelPainterBase::ModeSelect || mode == ZelPainterBase::ModePen || mode == ZelPainterBase::ModeText)
        selectByTwoFingers(gestureOf<ZelTwoFingerBoxSelectGesture>(event, ZelGesture::TwoFingerSelect));
    startMultiWritting(gestureOf<ZelMultiWrittingGesture>(event, ZelGesture::MultiWriting));
    return true;
}

void ZelGraphicsView::startDrawByGesture(ZelPainterMouseGesture *gesture)
{
    const QVector<ZelXGesturePoint> points = gesture->genData(false);
    for (const ZelXGesturePoint &point : points) {
        // The pen's release makes the two acceleration calls before it is drawn; other points go
        // straight to drawGeometry().
        if (point.type() == GesturePen && point.status() == PointRelease) {
            revertHiteVisionSDKAccelerate();
            accelerateCurve(0);
        }
        drawGeometry(point);
    }
}

void ZelGraphicsView::startEraseByGesture(ZelPainterEraserGesture *gesture)
{
    // The panel hears of one change for each event at most.
    bool isPanelTold = false;
    const QVector<ZelXGesturePoint> points = gesture->genData(viewport());
    for (const ZelXGesturePoint &point : points) {
        // A press is reported before its point is drawn, a release after it. For an event with a
        // move and a release, both points are drawn and then the panel is told false.
        if (!isPanelTold && point.status() == PointPress) {
            isPanelTold = true;
            accelerateCurveMiscStatus(true, false);
        }
        drawGeometry(point);
        if (!isPanelTold && point.status() == PointRelease) {
            isPanelTold = true;
            accelerateCurveMiscStatus(false, false);
        }
    }
}

void ZelGraphicsView::startMultiWritting(ZelMultiWrittingGesture *gesture)
{
    // Null is normal here, as processGestureEvent() passes on whatever the event holds.
    if (!gesture)
        return;
    const QVector<ZelXGesturePoint> points = gesture->getData();
    for (const ZelXGesturePoint &point : points)
        drawGeometry(point);
}

/** Follows the two fingers with a rectangle. Every other gesture removes it. */
void ZelGraphicsView::selectByTwoFingers(ZelTwoFingerBoxSelectGesture *gesture)
{
    SelectedManager *selected = selectedManager();
    if (!selected)
        return;
    const bool isBox = gesture && gesture->isSelectStatus();
    const bool goesOn = isBox && (gesture->state() == Qt::GestureStarted || gesture->state() == Qt::GestureUpdated);
    // Stores the new state and yields the old one. On the first event the old one is false, so the
    // selection is cleared and a rectangle begun; on an update it is true, so the old rectangle
    // goes before the next is drawn; on the finish it goes and the shapes are selected. A
    // cancelled gesture just loses its rectangle.
    const bool wasShown = std::exchange(m_isBoxSelectionShown, goesOn);
    if (wasShown)
        selected->removeRubberBand();
    if (goesOn) {
        if (!wasShown)
            clearSelectedItems();
        // Anew each time: both fingers move, and they may have started too close together for a rectangle.
        selected->startRubberBand(mapFromGlobal(gesture->globalPoint1()));
        selected->updateRubberBand(mapFromGlobal(gesture->globalPoint2()));
    } else if (isBox && gesture->state() == Qt::GestureFinished) {
        selectItemsInBox(gesture->globalPoint1(), gesture->globalPoint2());
    }
}

void ZelGraphicsView::selectItemsInBox(const QPoint &global1, const QPoint &global2)
{
    // items() expects viewport coordinates, hence the mapping through the viewport. The second
    // finger may be left of or above the first, as with 300,200 and 100,50; normalized() puts the
    // corners in order.
    const QRect box = QRect(viewport()->mapFromGlobal(global1), viewport()->mapFromGlobal(global2)).normalized();
    clearOperation();
    if (!m_sceneCtl)
        return;
    // Shapes that the box merely touches count as well. If none is left, the selection stays empty
    // and no use is recorded.
    const QList<ZelXShape *> shapes = m_sceneCtl->deleteUIItem(items(QPolygon(box), Qt::IntersectsItemShape));
    if (shapes.isEmpty())
        return;

    m_sceneCtl->setSelectedData(shapes, false);
    m_sceneCtl->interruptTool();
    if (BuriedPointManager *tracker = usageTracker())
        tracker->trackUseSelect(2);
}

// Moves the palm gesture from the viewport to the widget. Null merely forgets the proxy;
// removeEraserGestureProxy() is what gives the gesture back to the viewport.
void ZelGraphicsView::setEraserGestureProxy(QWidget *widget)
{
    m_eraserGestureProxy = widget;
    if (!widget)
        return;
    widget->installEventFilter(this);
    ZelGesture::ungrab(viewport(), ZelGesture::PalmEraser);
    ZelGesture::grab(widget, ZelGesture::PalmEraser, nullptr);
}

void ZelGraphicsView::removeEraserGestureProxy()
{
    // The old widget has to lose the filter and the grab while the pointer to it is still set.
    if (m_eraserGestureProxy) {
        m_eraserGestureProxy->removeEventFilter(this);
        ZelGesture::ungrab(m_eraserGestureProxy, ZelGesture::PalmEraser);
    }
    m_eraserGestureProxy = nullptr;
    // Also after a proxy that is gone already, or no palm would erase any more.
    ZelGesture::grab(viewport(), ZelGesture::PalmEraser, nullptr);
}

void ZelGraphicsView::slotKnobLeft()
{
    turnByKnob(KnobStep);
}

void ZelGraphicsView::slotKnobRight()
{
    turnByKnob(-KnobStep);
}

// Does nothing without a scrollable scene or with a single page. The page lock and the missing
// right are tested apart, and just the lock leaves a line in the log.
void ZelGraphicsView::turnByKnob(double pages)
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene || !scene->isCanScroll() || getPageNum() == 1)
        return;
    if (turnPageDisabled()) {
        qCInfo(logInput) << "limit student scroll Blackboard";
        return;
    }
    if (!getHasAuthority())
        return;
    // Counts from the target page, so a step left from 2.0 asks for 2.1 and a step right for 1.9.
    // No bounds are applied here: a step right from 0 passes -0.1 to turnToPage().
    const double target = getCurrentTargetPageIndex() + pages;
    turnToPage(target, true, true);
    qCInfo(logInput) << "turn to page: " << target;
}
