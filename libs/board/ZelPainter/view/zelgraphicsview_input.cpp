#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/organization.h"
#include "accelerate/strokeaccelerate.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QApplication>
#include <QDebug>
#include <QLineF>
#include <QSvgWidget>

namespace {

/** How far, in scene units, a pointer moves before a press beside a selection counts as drawing. */
constexpr double ConfirmDistance = 5.0;

/** The steps of one tool in the input pipeline. */
struct Pipeline
{
    using Step = void (InputMngr::*)(const ZelXGesturePoint &);
    Step press;
    Step move;
    Step release;

    void run(InputMngr *input, const ZelXGesturePoint &point) const
    {
        switch (point.status()) {
        case PointPress:
            (input->*press)(point);
            break;
        case PointMove:
            (input->*move)(point);
            break;
        case PointRelease:
            (input->*release)(point);
            break;
        }
    }
};

constexpr Pipeline SelectPipeline{&InputMngr::selectPress, &InputMngr::selectMove, &InputMngr::selectRelease};
constexpr Pipeline TextPipeline{&InputMngr::textPress, &InputMngr::textMove, &InputMngr::textRelease};
constexpr Pipeline EraserPipeline{&InputMngr::eraserPress, &InputMngr::eraserMove, &InputMngr::eraserRelease};
constexpr Pipeline PalmPipeline{&InputMngr::gestureEraserPress, &InputMngr::gestureEraserMove,
                                &InputMngr::gestureEraserRelease};
constexpr Pipeline HomeworkPipeline{&InputMngr::homeworkPress, &InputMngr::homeworkMove, &InputMngr::homeworkRelease};

/** The cursors of items and handles under the select tool. */
bool isItemCursor(const QCursor &cursor)
{
    return cursor.shape() == Qt::SizeFDiagCursor || cursor.shape() == Qt::SizeBDiagCursor ||
           cursor == ZelPainterHelper::getMoveCursor();
}

void logModifiers()
{
    const Qt::KeyboardModifiers modifiers = QGuiApplication::keyboardModifiers();
    if (modifiers & Qt::AltModifier)
        qCInfo(logInput) << "mouse press : alt key is pressed";
    if (modifiers & Qt::ControlModifier)
        qCInfo(logInput) << "mouse press : ctrl key is pressed";
}

} // namespace

void ZelGraphicsView::drawGeometry(const ZelXGesturePoint &point)
{
    logModifiers();
    if (point.status() == PointPress)
        beginPress(point);
    if (!m_inputMngr)
        return;
    if (point.isThin())
        routeThinPoint(point);
    else if (point.type() == GesturePalm)
        routePalmPoint(point);
    else
        routeToTool(point);
    // Whatever pointer it was: the next one has nothing to do with the selection, however short its stroke.
    if (point.status() == PointRelease)
        m_isPressFromSelection = false;
}

void ZelGraphicsView::routeToTool(const ZelXGesturePoint &point)
{
    switch (inputMode()) {
    case ZelPainterBase::ModeView:
    case ZelPainterBase::ModePen:
        if (point.type() == GesturePen)
            routePenPoint(point);
        break;
    case ZelPainterBase::ModeSelect:
        SelectPipeline.run(m_inputMngr, point);
        break;
    case ZelPainterBase::ModeText:
        TextPipeline.run(m_inputMngr, point);
        break;
    case ZelPainterBase::ModeEraser:
        EraserPipeline.run(m_inputMngr, point);
        break;
    case ZelPainterBase::ModeHomework:
        if (point.status() == PointPress)
            endTemporarySelection();
        HomeworkPipeline.run(m_inputMngr, point);
        break;
    default:
        break;
    }
}

/** A press away from the selection ends it, and may turn out to be a mere tap beside it. */
void ZelGraphicsView::beginPress(const ZelXGesturePoint &point)
{
    const BoardToolBase *tool = getBoardToolNew();
    qCInfo(logInput) << "mouse press currrent tool is " << inputMode()
                     << (tool ? QString::number(tool->getPaintMode()) : QStringLiteral("null")) << point.deviceType();
    SelectedManager *selected = selectedManager();
    const bool isTemporary = selected && selected->isSelectionPending();
    if ((!isTemporary && inputMode() != ZelPainterBase::ModeSelect) || hasOperate(point.globalPos().toPoint()))
        return;

    // With Ctrl the selection control adds to what is selected.
    const bool extendsSelection = !isTemporary && QGuiApplication::keyboardModifiers() & Qt::ControlModifier;
    m_isPressFromSelection = true;
    m_pressScenePos = transPtFromGesture2Scene(point);
    if (tool)
        setInputMode(tool->getPaintMode());
    if (selected)
        selected->setSelectionPending(false);
    if (!extendsSelection)
        clearSelectedItems();
    if (selected) {
        selected->clearRecognizedShape();
        selected->setAreaSelectPending(true);
    }
}

void ZelGraphicsView::endTemporarySelection()
{
    SelectedManager *selected = selectedManager();
    if (!selected || !selected->isSelectionPending())
        return;
    m_sceneCtl->setSelectedData({}, false);
    selected->setSelectionPending(false);
}

/** The point as the pen may take it: a stroke that stays unconfirmed disappears at its release. */
ZelXGesturePoint ZelGraphicsView::tentative(const ZelXGesturePoint &point) const
{
    ZelXGesturePoint copy = point;
    if (m_isPressFromSelection)
        copy.setIsConfirmed(false);
    return copy;
}

ZelXGesturePoint ZelGraphicsView::confirmMove(const ZelXGesturePoint &point)
{
    if (m_isPressFromSelection && QLineF(m_pressScenePos, transPtFromGesture2Scene(point)).length() > ConfirmDistance)
        m_isPressFromSelection = false;
    return tentative(point);
}

/** A thin tip draws with every tool, except where it touches the selection. */
void ZelGraphicsView::routeThinPoint(const ZelXGesturePoint &point)
{
    bool isOnSelection = false;
    if (point.status() == PointPress) {
        const QPointF scenePoint = transPtFromGesture2Scene(point);
        if (m_sceneCtl && m_sceneCtl->menuContainsPt(scenePoint))
            return;
        isOnSelection = m_sceneCtl && m_sceneCtl->hasOperate(scenePoint);
    } else {
        isOnSelection = m_sceneCtl && !m_sceneCtl->getSelectedData().isEmpty();
    }
    if (isOnSelection)
        SelectPipeline.run(m_inputMngr, point);
    else
        routePenPoint(point);
}

void ZelGraphicsView::routePalmPoint(const ZelXGesturePoint &point)
{
    if (point.status() == PointPress) {
        if (const BoardToolBase *tool = getBoardToolNew())
            setInputMode(tool->getPaintMode());
        endTemporarySelection();
        destroyEraseModeCursor();
    } else if (point.status() == PointRelease) {
        if (SelectedManager *selected = selectedManager())
            selected->setAreaSelectPending(false);
    }
    PalmPipeline.run(m_inputMngr, point);
}

void ZelGraphicsView::routePenPoint(const ZelXGesturePoint &point)
{
    switch (point.status()) {
    case PointPress:
        m_inputMngr->penPress(tentative(point));
        break;
    case PointMove:
        m_inputMngr->penMove(confirmMove(point));
        break;
    case PointRelease:
        if (m_strokeAccelerate)
            m_strokeAccelerate->revertOnDrawEnd();
        m_inputMngr->penRelease(tentative(point));
        break;
    }
}

QPointF ZelGraphicsView::globalToScene(const QPoint &global) const
{
    return mapToScene(viewport()->mapFromGlobal(global));
}

QPointF ZelGraphicsView::transPtFromGesture2Scene(const ZelXGesturePoint &point) const
{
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
    return !scene() || !scene()->sceneRect().contains(scenePoint);
}

bool ZelGraphicsView::canTurnPage()
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene || isPreviewBoard())
        return true;
    const QPointer<Model> model = Model::getInstance();
    return !model || !ClassroomConfig::limitStudentScrollBlackboard(model->getOrganization()) || scene->isTeacher() ||
           model->isGroupLeader();
}

void ZelGraphicsView::selectPressed(const QPoint &global)
{
    if (inputMode() != ZelPainterBase::ModeView || QApplication::widgetAt(global) != viewport())
        return;
    if (BuriedPointManager *tracker = usageTracker())
        tracker->trackUseClick();
}

void ZelGraphicsView::setModeAndType(Board::PaintMode mode, ShapeType type)
{
    setInputMode(mode);
    m_shapeType = type;
    qCInfo(logInput) << "mode" << mode << "shapeType;" << type;
    setCursorStyle();
}

void ZelGraphicsView::setModeEraserType(Board::PaintMode mode, EraserType type)
{
    if (type == EraserClearAll) {
        if (ZelXDataMgr *documents = documentManager())
            documents->slotClear();
        accelerateCurveMiscStatus(false, true);
        return;
    }
    setInputMode(mode);
    m_eraserType = type;
    qCInfo(logInput) << "mode" << mode << "shapeType;" << m_shapeType;
    if (ZelTouch::deviceType() != ZelTouch::TouchScreen)
        setCursorStyle();
}

void ZelGraphicsView::setCursorStyle()
{
    if (inputMode() != ZelPainterBase::ModeEraser) {
        destroyEraseModeCursor();
    } else {
        if (!m_eraseModeCursor)
            createAndShowEraseModeCursor();
        // The eraser's outline starts hidden, and the next move may be long in coming.
        const QPoint pointer = QCursor::pos();
        if (QApplication::widgetAt(pointer) == viewport())
            showEraseModeCursor(viewport()->mapFromGlobal(pointer));
    }

    switch (inputMode()) {
    case ZelPainterBase::ModeView:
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
    case ZelPainterBase::ModePen:
        if (m_shapeType == ShapeText || m_shapeType == ShapeSeveral)
            setViewportCursor(ZelPainterHelper::getArrow2Cursor());
        else if (ZelGraphicsScene *scene = getScene())
            setViewportCursor(ZelPainterHelper::getPenCursor(scene, true));
        break;
    case ZelPainterBase::ModeText:
        setViewportCursor(ZelPainterHelper::getTextCursor());
        break;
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
    if (!viewport()->testAttribute(Qt::WA_SetCursor) || viewport()->cursor() != cursor)
        viewport()->setCursor(cursor);
}

void ZelGraphicsView::setEnableTwoFingerSelect(bool on)
{
    if (on == m_isTwoFingerSelectEnabled)
        return;
    m_isTwoFingerSelectEnabled = on;
    if (on)
        ZelGesture::grab(viewport(), ZelGesture::TwoFingerSelect, nullptr);
    else
        ZelGesture::ungrab(viewport(), ZelGesture::TwoFingerSelect);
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
