#include "input/pointerrouter.h"

#include "ZelPainterBase/boardtools.h"
#include "accelerate/strokeaccelerate.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QGuiApplication>
#include <QLineF>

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

void logModifiers()
{
    const Qt::KeyboardModifiers modifiers = QGuiApplication::keyboardModifiers();
    if (modifiers & Qt::AltModifier)
        qCInfo(logInput) << "mouse press : alt key is pressed";
    if (modifiers & Qt::ControlModifier)
        qCInfo(logInput) << "mouse press : ctrl key is pressed";
}

} // namespace

PointerRouter::PointerRouter(ZelGraphicsView &view, InputMngr *input, ZelSceneControl *control, StrokeAccelerate *panel)
    : m_view(view)
    , m_input(input)
    , m_control(control)
    , m_panel(panel)
{}

SelectedManager *PointerRouter::selectedManager() const
{
    return m_control ? m_control->getSelectedManager() : nullptr;
}

void PointerRouter::drawGeometry(const ZelXGesturePoint &point)
{
    logModifiers();
    if (m_control && point.status() != PointMove)
        m_control->getContextMenu()->notePointer(point);
    if (point.status() == PointPress)
        beginPress(point);
    if (!m_input)
        return;
    if (point.isThin())
        routeThinPoint(point);
    else if (point.type() == GesturePalm)
        routePalmPoint(point);
    else
        routeToTool(point);
    // Whatever pointer it was: the next one has nothing to do with the selection, however short its stroke.
    if (point.status() == PointRelease && !(point.type() == GesturePalm && isSomethingHeld()))
        m_isPressFromSelection = false;
}

/** A selection that is dragged or a text that is typed: they go on while a hand wipes beside them. */
bool PointerRouter::isSomethingHeld() const
{
    return m_view.isEditingText() || (m_input && m_input->isSelecting());
}

/** A press away from the selection ends it, and may turn out to be a mere tap beside it. */
void PointerRouter::beginPress(const ZelXGesturePoint &point)
{
    // A page that is still on its way arrives at once, or the stroke would be drawn across it.
    if (m_view.getCurrentPageIndex() != m_view.getCurrentTargetPageIndex())
        m_view.turnToPage(m_view.getCurrentTargetPageIndex(), false, false);

    if (point.type() == GesturePalm && isSomethingHeld())
        return;
    const BoardToolBase *tool = m_view.getBoardToolNew();
    qCInfo(logInput) << "mouse press currrent tool is " << m_view.inputMode()
                     << (tool ? QString::number(tool->getPaintMode()) : QStringLiteral("null")) << point.deviceType();
    SelectedManager *selected = selectedManager();
    const bool isTemporary = selected && selected->isSelectionPending();
    if ((!isTemporary && m_view.inputMode() != ZelPainterBase::ModeSelect) ||
        m_view.hasOperate(point.globalPos().toPoint()))
        return;

    // With Ctrl the selection control adds to what is selected.
    const bool extendsSelection = !isTemporary && QGuiApplication::keyboardModifiers() & Qt::ControlModifier;
    m_isPressFromSelection = true;
    m_pressScenePos = m_view.transPtFromGesture2Scene(point);
    if (tool)
        m_view.setInputMode(tool->getPaintMode());
    if (selected)
        selected->setSelectionPending(false);
    if (!extendsSelection)
        m_view.clearSelectedItems();
    if (selected) {
        selected->clearRecognizedShape();
        selected->setAreaSelectPending(true);
    }
}

void PointerRouter::endTemporarySelection()
{
    SelectedManager *selected = selectedManager();
    if (!selected || !selected->isSelectionPending())
        return;
    m_control->setSelectedData({}, false);
    selected->setSelectionPending(false);
}

void PointerRouter::routeToTool(const ZelXGesturePoint &point)
{
    switch (m_view.inputMode()) {
    case ZelPainterBase::ModeView:
    case ZelPainterBase::ModePen:
        if (point.type() == GesturePen)
            routePenPoint(point);
        break;
    case ZelPainterBase::ModeSelect:
        SelectPipeline.run(m_input, point);
        break;
    case ZelPainterBase::ModeText:
        TextPipeline.run(m_input, point);
        break;
    case ZelPainterBase::ModeEraser:
        EraserPipeline.run(m_input, point);
        break;
    case ZelPainterBase::ModeHomework:
        if (point.status() == PointPress)
            endTemporarySelection();
        HomeworkPipeline.run(m_input, point);
        break;
    default:
        break;
    }
}

void PointerRouter::routePenPoint(const ZelXGesturePoint &point)
{
    switch (point.status()) {
    case PointPress:
        m_input->penPress(tentative(point));
        break;
    case PointMove:
        m_input->penMove(confirmMove(point));
        break;
    case PointRelease:
        if (m_panel)
            m_panel->revertOnDrawEnd();
        m_input->penRelease(tentative(point));
        break;
    }
}

/** The point as the pen may take it: a stroke that stays unconfirmed disappears at its release. */
ZelXGesturePoint PointerRouter::tentative(const ZelXGesturePoint &point) const
{
    ZelXGesturePoint copy = point;
    if (m_isPressFromSelection)
        copy.setIsConfirmed(false);
    return copy;
}

ZelXGesturePoint PointerRouter::confirmMove(const ZelXGesturePoint &point)
{
    if (m_isPressFromSelection &&
        QLineF(m_pressScenePos, m_view.transPtFromGesture2Scene(point)).length() > ConfirmDistance)
        m_isPressFromSelection = false;
    return tentative(point);
}

/** A thin tip draws with every tool, except where it touches the selection. */
void PointerRouter::routeThinPoint(const ZelXGesturePoint &point)
{
    bool isOnSelection = false;
    if (point.status() == PointPress) {
        const QPointF scenePoint = m_view.transPtFromGesture2Scene(point);
        if (m_control && m_control->menuContainsPt(scenePoint))
            return;
        isOnSelection = m_control && m_control->hasOperate(scenePoint);
    } else {
        isOnSelection = m_control && !m_control->getSelectedData().isEmpty();
    }
    if (isOnSelection)
        SelectPipeline.run(m_input, point);
    else
        routePenPoint(point);
}

void PointerRouter::routePalmPoint(const ZelXGesturePoint &point)
{
    if (point.status() == PointPress) {
        if (!isSomethingHeld()) {
            if (const BoardToolBase *tool = m_view.getBoardToolNew())
                m_view.setInputMode(tool->getPaintMode());
            endTemporarySelection();
        }
        m_view.destroyEraseModeCursor();
    }
    PalmPipeline.run(m_input, point);
}
