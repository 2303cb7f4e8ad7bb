/*
 * Maps screen points to the scene, tells what input may do there, and switches the drawing tool.
 * The mode, shape type and eraser type are stored first, and setCursorStyle then derives the
 * cursor from the stored mode and shape type. Palm erasing is grabbed either on the viewport or on
 * a proxy widget, and the two proxy methods move it between them. The last methods translate mode
 * and device into the values used for usage tracking.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QApplication>
#include <QDebug>
#include <QSvgWidget>

namespace {

/** The cursors of items and handles under the select tool. */
bool isItemCursor(const QCursor &cursor)
{
    return cursor.shape() == Qt::SizeFDiagCursor || cursor.shape() == Qt::SizeBDiagCursor ||
           cursor == ZelPainterHelper::getMoveCursor();
}

} // namespace

QPointF ZelGraphicsView::globalToScene(const QPoint &global) const
{
    // mapToScene expects viewport coordinates, so the point is mapped through the viewport and not
    // the view, whose frame would shift it.
    return mapToScene(viewport()->mapFromGlobal(global));
}

QPointF ZelGraphicsView::transPtFromGesture2Scene(const ZelXGesturePoint &point) const
{
    // The position is rounded to whole pixels before it is mapped.
    return globalToScene(point.globalPos().toPoint());
}

bool ZelGraphicsView::hasOperate(QPoint global)
{
    if (!m_sceneCtl)
        return false;
    const QPointF scenePoint = globalToScene(global);
    return m_sceneCtl->hasOperate(scenePoint) || m_sceneCtl->menuContainsPt(scenePoint);
}

bool ZelGraphicsView::isOutDrawingArea(const QPointF &scenePoint) const
{
    // A view without a scene has no drawing area, so every point counts as outside.
    return !scene() || !scene()->sceneRect().contains(scenePoint);
}

bool ZelGraphicsView::canTurnPage()
{
    const ZelGraphicsScene *scene = getScene();
    // Without a scene, or on a preview board, turning is not restricted at all.
    if (!scene || isPreviewBoard())
        return true;
    const QPointer<Model> model = Model::getInstance();
    // The limit applies only when four things hold together: there is a model, its organization
    // limits students, the scene is not a teacher's, and the user is not a group leader. The test
    // for the model comes first because the later ones dereference it.
    return !model || !ClassroomConfig::limitStudentScrollBlackboard(model->getOrganization()) || scene->isTeacher() ||
           model->isGroupLeader();
}

void ZelGraphicsView::selectPressed(const QPoint &global)
{
    // Counts a click only in view mode and only where the viewport itself is the topmost widget. A
    // panel lying over the board keeps its clicks out of the count.
    if (inputMode() != ZelPainterBase::ModeView || QApplication::widgetAt(global) != viewport())
        return;
    if (BuriedPointManager *tracker = usageTracker())
        tracker->trackUseClick();
}

void ZelGraphicsView::setPaintMode(Board::PaintMode mode)
{
    // Must run before setInputMode, because the comparison needs the old mode. Setting the mode
    // that is already active leaves a running operation alone.
    if (m_inputMngr && mode != inputMode())
        m_inputMngr->cancelOperation();
    setInputMode(mode);
}

void ZelGraphicsView::setModeAndType(Board::PaintMode mode, ShapeType type)
{
    // Mode and shape type have to be stored before setCursorStyle, which reads both.
    setInputMode(mode);
    m_shapeType = type;
    qCInfo(logInput) << "mode" << mode << "shapeType;" << type;
    setCursorStyle();
}

void ZelGraphicsView::setModeEraserType(Board::PaintMode mode, EraserType type)
{
    // Clearing everything is a single action and not a tool: it returns before the mode and the
    // eraser type are touched, so the user goes on with the tool in use.
    if (type == EraserClearAll) {
        if (ZelXDataMgr *documents = documentManager())
            documents->slotClear();
        accelerateCurveMiscStatus(false, true);
        return;
    }
    setInputMode(mode);
    m_eraserType = type;
    qCInfo(logInput) << "mode" << mode << "shapeType;" << m_shapeType;
    // On a touch screen the cursor is left as it was.
    if (ZelTouch::deviceType() != ZelTouch::TouchScreen)
        setCursorStyle();
}

void ZelGraphicsView::setCursorStyle()
{
    if (inputMode() != ZelPainterBase::ModeEraser) {
        destroyEraseModeCursor();
    } else {
        // Created once and kept for as long as the eraser is active. This method runs again and
        // again, and the first call in another mode destroys the cursor.
        if (!m_eraseModeCursor)
            createAndShowEraseModeCursor();
        // The eraser's outline starts hidden, and the next move may be long in coming.
        const QPoint pointer = QCursor::pos();
        if (QApplication::widgetAt(pointer) == viewport())
            showEraseModeCursor(viewport()->mapFromGlobal(pointer));
    }

    switch (inputMode()) {
    case ZelPainterBase::ModeView:
        // Without a cursor of its own the viewport shows the one inherited from its parent.
        if (viewport()->testAttribute(Qt::WA_SetCursor))
            viewport()->unsetCursor();
        break;
    case ZelPainterBase::ModeSelect: {
        const SelectedManager *selected = selectedManager();
        // Over an item Qt shows its cursor, and an arrow in between would flicker at every move.
        if ((!selected || !selected->isSelectionPending()) && !isItemCursor(viewport()->cursor()))
            setViewportCursor(ZelPainterHelper::getArrowCursor());
        break;
    }
    // Text and multiple shapes get an arrow instead of the pen. The pen cursor is built from the
    // scene, so without one the present cursor stays.
    case ZelPainterBase::ModePen:
        if (m_shapeType == ShapeText || m_shapeType == ShapeSeveral)
            setViewportCursor(ZelPainterHelper::getArrow2Cursor());
        else if (ZelGraphicsScene *scene = getScene())
            setViewportCursor(ZelPainterHelper::getPenCursor(scene, true));
        break;
    case ZelPainterBase::ModeText:
        setViewportCursor(ZelPainterHelper::getTextCursor());
        break;
    // For the eraser the system pointer is hidden, as the outline shown above takes its place.
    case ZelPainterBase::ModeEraser:
    case ZelPainterBase::ModeNone:
        setViewportCursor(QCursor(Qt::BlankCursor));
        break;
    case ZelPainterBase::ModeHomework:
        setViewportCursor(ZelPainterHelper::getTaskCursor(getCurrentTastType()));
        break;
    default:
        break;
    }
}

/** Every mouse move comes here, and handing a cursor to the window system costs far more than comparing it. */
void ZelGraphicsView::setViewportCursor(const QCursor &cursor)
{
    // The attribute is tested as well because a viewport without its own cursor reports the
    // inherited one. If that happened to equal the wanted cursor, comparing alone would skip the
    // call, and a later change in the parent would show through.
    if (!viewport()->testAttribute(Qt::WA_SetCursor) || viewport()->cursor() != cursor)
        viewport()->setCursor(cursor);
}

void ZelGraphicsView::setEnableTwoFingerSelect(bool on)
{
    // Returning when nothing changes keeps grabs and ungrabs paired.
    if (on == m_isTwoFingerSelectEnabled)
        return;
    m_isTwoFingerSelectEnabled = on;
    if (on)
        ZelGesture::grab(viewport(), ZelGesture::TwoFingerSelect, nullptr);
    else
        ZelGesture::ungrab(viewport(), ZelGesture::TwoFingerSelect);
}

void ZelGraphicsView::setEraserGestureProxy(QWidget *widget)
{
    // Null only forgets the stored proxy and leaves the grabs as they are. Use
    // removeEraserGestureProxy to bring the gesture back to the viewport.
    m_eraserGestureProxy = widget;
    if (!widget)
        return;
    // From here on the widget's events also pass through this view's eventFilter, until the proxy
    // is removed.
    widget->installEventFilter(this);
    ZelGesture::ungrab(viewport(), ZelGesture::PalmEraser);
    ZelGesture::grab(widget, ZelGesture::PalmEraser, nullptr);
}

void ZelGraphicsView::removeEraserGestureProxy()
{
    if (m_eraserGestureProxy) {
        m_eraserGestureProxy->removeEventFilter(this);
        ZelGesture::ungrab(m_eraserGestureProxy, ZelGesture::PalmEraser);
    }
    m_eraserGestureProxy = nullptr;
    // Also after a proxy that is gone already, or no palm would erase any more.
    ZelGesture::grab(viewport(), ZelGesture::PalmEraser, nullptr);
}

void ZelGraphicsView::sendDrawTrack()
{
    if (const ZelGraphicsScene *scene = getScene())
        ZelTrack::instance()->trackDrawEvent(scene->getName(), getTrackOperationMode(), getTracDeviceType());
}

ZelTrack::OPerationMode ZelGraphicsView::getTrackOperationMode() const
{
    switch (inputMode()) {
    case ZelPainterBase::ModeText:
        return ZelTrack::TrackText;
    case ZelPainterBase::ModeEraser:
        return ZelTrack::TrackEraser;
    // Every mode other than text and eraser is counted as pen, selecting and viewing included.
    default:
        return ZelTrack::TrackPen;
    }
}

ZelTrack::DeviceType ZelGraphicsView::getTracDeviceType() const
{
    switch (ZelTouch::deviceType()) {
    case ZelTouch::TouchScreen:
        return ZelTrack::TrackTouch;
    case ZelTouch::Tablet:
        return ZelTrack::TrackStylus;
    default:
        return ZelTrack::TrackMouse;
    }
}
