#include "input/inputmngr.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "formsensehandler.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QDebug>
#include <QLineF>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

/** A pointer that moved less since the press is taken as standing still. */
constexpr double ShakeRange = 5.0;
/** A step this long within one stroke is worth a line in the log. */
constexpr double SuspiciousStep = 50.0;

double distance(QPointF from, QPointF to)
{
    return QLineF(from, to).length();
}

/** Strokes that the recogniser watches and that Shift makes straight. */
bool isFreehand(int type)
{
    return type == ShapeStroke || type == ShapePressureStroke;
}

} // namespace

InputMngr::InputMngr(ZelGraphicsScene *scene, ZelGraphicsView *view, ZelSceneControl *control)
    : m_scene(scene)
    , m_view(view)
    , m_control(control)
{}

InputMngr::~InputMngr() = default;

double InputMngr::getDpi() const
{
    return m_history.dpiScale();
}

SelectedManager *InputMngr::selectedManager() const
{
    return m_control ? m_control->getSelectedManager() : nullptr;
}

MultiOperate *InputMngr::multiOperate() const
{
    return m_control ? m_control->getOperate() : nullptr;
}

BuriedPointManager *InputMngr::usageTracker() const
{
    return m_scene ? m_scene->getBuriedPointManager() : nullptr;
}

bool InputMngr::isSelectionPending() const
{
    const SelectedManager *selected = selectedManager();
    return selected && selected->isSelectionPending();
}

// Press, move and release of a pen

void InputMngr::penPress(const ZelXGesturePoint &point)
{
    if (!m_view)
        return;
    m_lastPressure = point.pressure();
    m_selecting = true;
    m_recognisedScaling = false;
    m_scaleAnchor = QPointF();
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint))
        return;

    // A stroke that never got its release only ends here.
    if (m_strokeKeys.contains(point.id()))
        endStroke(m_strokeKeys.value(point.id()), point.isConfirmed());
    else
        startDraw(point);
    m_lastGlobalPoint = point.globalPos();
    m_lastScenePoint = scenePoint;
}

void InputMngr::penMove(const ZelXGesturePoint &point)
{
    if (!m_view)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint))
        return;

    ZelXGesturePoint move = point;
    if (isSelectionPending()) {
        if (distance(scenePoint, m_pressAnchor) >= ShakeRange)
            selectedManager()->setSelectionPending(false);
        else
            move.setIsConfirmed(false);
    }
    doingDraw(m_drawCommands.value(m_strokeKeys.value(point.id())), move, false);
    scaleItem(scenePoint);
    m_lastGlobalPoint = point.globalPos();
    m_lastScenePoint = scenePoint;
}

void InputMngr::penRelease(const ZelXGesturePoint &point)
{
    m_scaleAnchor = QPointF();
    m_selecting = false;
    ZelXGesturePoint release = point;
    if (isSelectionPending()) {
        release.setIsConfirmed(false);
        selectedManager()->setSelectionPending(false);
    }

    if (m_strokeKeys.contains(point.id())) {
        const QString key = m_strokeKeys.value(point.id());
        const QPointer<Board::CommandDraw> command = takeStroke(key);
        if (ZelTouch::keyboardModifiers() & Qt::ShiftModifier)
            release.setPressure(m_lastPressure);
        doingDraw(command, release, true);
        if (finishCommand(command, release.isConfirmed()) && usageTracker())
            usageTracker()->trackBlackboardDrawing({});
        dropRecogniser(key);
    }
    selectRecognisedShape();
}

Board::CommandDraw *InputMngr::startDraw(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view)
        return nullptr;
    m_view->sendDrawTrack();

    const BoardToolPen *tool = m_view->getCurrentDrawTool();
    const bool stylus = point.deviceType() == ZelXGesturePoint::Stylus;
    const Qt::KeyboardModifiers modifiers = ZelTouch::keyboardModifiers();
    ShapeType type = m_view->getShapeType();
    if (tool && m_view->inputMode() != ZelPainterBase::ModeHomework)
        type = tool->getShapeType();
    if (type == ShapeStroke && modifiers & Qt::AltModifier) {
        type = ShapeCircle;
        qInfo() << "draw circle when alt-key pressed";
    }
    if (type == ShapeStroke && m_scene->isPressureLine() && (point.isPressureLine() || stylus) &&
        m_scene->getPaintParam()->getLineStyle() == LineSolid && !(modifiers & Qt::ShiftModifier))
        type = ShapePressureStroke;

    if (!stylus)
        m_history.init(m_view);

    bool confirmed = point.isConfirmed();
    m_pressAnchor = QPointF();
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (isSelectionPending() && !m_control->hasOperate(scenePoint)) {
        m_control->clearSelectedItems();
        m_pressAnchor = scenePoint;
        confirmed = false;
    }

    const QPointer<Board::CommandDraw> command =
        dynamic_cast<Board::CommandDraw *>(Board::createCommand(Board::TypeDraw, m_scene, m_view, true));
    if (!command)
        return nullptr;
    command->drawPt(type, ZelXTabletPoint(scenePoint, point.pressure()), false);
    if (tool)
        command->setPenTool(tool);
    command->updateItem(false, true);

    m_shapeType = type;
    if (isFreehand(type))
        m_history.setLastPoint(QPoint(-1, -1));
    const QString key = command->toKeyString();
    m_strokeKeys.insert(point.id(), key);
    m_drawCommands.insert(key, command);
    m_recognisers.insert(key, nullptr);
    handOver(command, confirmed);
    return command;
}

void InputMngr::doingDraw(Board::CommandDraw *drawCommand, const ZelXGesturePoint &point, bool release)
{
    // Each hand-over to the scene can run host code that ends the stroke or deletes the command.
    const QPointer<Board::CommandDraw> command = drawCommand;
    if (!command || !m_scene || !m_view)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    const QPointF step = scenePoint - m_lastScenePoint;
    if (std::abs(step.x()) > SuspiciousStep || std::abs(step.y()) > SuspiciousStep)
        qInfo() << "exception draw point : previousPt" << m_lastGlobalPoint << m_lastScenePoint << "current pt "
                << point.globalPos() << scenePoint;

    const int type = command->getItem() ? command->getItem()->getType() : m_shapeType;
    if (isFreehand(type)) {
        if (FormSenseHandler *recogniser = m_recognisers.value(command->toKeyString()))
            recogniser->updatePoint(scenePoint);
    }

    Qt::KeyboardModifiers modifiers = ZelTouch::keyboardModifiers();
    if (isFreehand(type) && modifiers & Qt::ShiftModifier && !release) {
        command->feedPointToItem(ZelXTabletPoint(scenePoint));
        if (type == ShapeStroke)
            m_history.setLastPoint(pointerPosition(point));
        return;
    }
    m_lastPressure = point.pressure();
    // Under Shift these strokes take no points, and the last one must not be lost.
    if (release && (type == ShapeStroke || type == ShapeHighlighter))
        modifiers &= ~Qt::ShiftModifier;

    if (type == ShapeStroke) {
        QVector<ZelXTabletPoint> points = command->getItemPoints(ZelXTabletPoint(scenePoint), modifiers);
        if (points.size() <= 1 && point.deviceType() != ZelXGesturePoint::Stylus)
            points = pointsSinceLastMove(point);
        command->setDrawingPoints(points);
        command->updateItem(false, true);
        handOver(command, point.isConfirmed());
        return;
    }
    const QVector<ZelXTabletPoint> points =
        command->getItemPoints(ZelXTabletPoint(scenePoint, point.pressure()), modifiers);
    for (const ZelXTabletPoint &itemPoint : points) {
        if (!command || command->getPhase() == Board::PhaseFinished)
            return;
        command->appendPoint(itemPoint);
        command->updateItem(false, true);
        handOver(command, point.isConfirmed());
    }
}

/**
 * Gives a step to the scene, which may run host code that ends every stroke. This one then ends after the step, or the
 * other boards would get its end first.
 */
void InputMngr::handOver(Board::CommandDraw *command, bool confirmed)
{
    m_handedOver = command;
    m_endsAfterHandOver = false;
    m_scene->addCommandDraw(command, confirmed);
    const bool ends = m_endsAfterHandOver && m_handedOver;
    m_handedOver.clear();
    m_endsAfterHandOver = false;
    if (ends)
        finishDraw(command->toKeyString());
}

/** In the pixels of the pointer history. */
QPoint InputMngr::pointerPosition(const ZelXGesturePoint &point) const
{
    return m_view->isHighDpiAdaptive() ? m_history.toPhysicalPoint(point.globalPos()) : point.globalPos().toPoint();
}

QVector<ZelXTabletPoint> InputMngr::pointsSinceLastMove(const ZelXGesturePoint &point)
{
    QList<QPoint> positions;
    m_history.getMouseMovePoints(pointerPosition(point), positions);
    QList<QPointF> globals;
    if (m_view->isHighDpiAdaptive())
        globals = m_history.toLogicalPoints(positions);
    else
        std::copy(positions.begin(), positions.end(), std::back_inserter(globals));

    QVector<ZelXTabletPoint> points;
    const QPointF scale = m_history.sceneScale();
    for (const QPointF &global : qAsConst(globals)) {
        const QPoint pixel = global.toPoint();
        const QPointF rest = global - pixel;
        const QPointF scenePoint = m_view->mapToScene(m_view->viewport()->mapFromGlobal(pixel)) +
                                   QPointF(rest.x() * scale.x(), rest.y() * scale.y());
        if (!m_view->isOutDrawingArea(scenePoint))
            points.append(ZelXTabletPoint(scenePoint));
    }
    return points;
}

// The end of a stroke

/** Takes a stroke out of the maps before it ends, or host code that runs meanwhile could end it once more. */
QPointer<Board::CommandDraw> InputMngr::takeStroke(const QString &key)
{
    const auto contact = std::find(m_strokeKeys.begin(), m_strokeKeys.end(), key);
    if (contact != m_strokeKeys.end())
        m_strokeKeys.erase(contact);
    return m_drawCommands.take(key);
}

/** False when the command is gone. */
bool InputMngr::finishCommand(Board::CommandDraw *command, bool confirmed)
{
    if (!command || !m_scene)
        return false;
    command->finish();
    m_scene->addCommandDraw(command, confirmed);
    return true;
}

void InputMngr::dropRecogniser(const QString &key)
{
    if (const QPointer<FormSenseHandler> recogniser = m_recognisers.take(key)) {
        recogniser->stopRecognize();
        recogniser->deleteLater();
    }
}

void InputMngr::endStroke(const QString &key, bool confirmed)
{
    finishCommand(takeStroke(key), confirmed);
    dropRecogniser(key);
}

void InputMngr::finishDraw(const QString &key)
{
    if (m_drawCommands.contains(key)) {
        if (m_handedOver && m_drawCommands.value(key) == m_handedOver)
            m_endsAfterHandOver = true;
        else
            endStroke(key, true);
    }
    finishErasing(key);
}

// A shape that was recognised while the pen is still down

void InputMngr::scaleItem(QPointF scenePoint)
{
    const SelectedManager *selected = selectedManager();
    ZelXShape *shape = selected ? selected->getRecognizedShape() : nullptr;
    if (!shape)
        return;
    if (m_scaleAnchor.isNull())
        m_scaleAnchor = scenePoint;
    const double way = distance(m_scaleAnchor, scenePoint);
    if (!m_recognisedScaling && way < ShakeRange) {
        qInfo() << "scaleItem anti-shake2438." << way;
        return;
    }
    if (MultiOperate *operate = multiOperate())
        operate->scaleShapes({shape}, shape->getSceneRect(), -1, scenePoint, true);
    m_recognisedScaling = true;
}

/** The release selects a recognised shape for the moment, so that it can be moved and scaled at once. */
void InputMngr::selectRecognisedShape()
{
    SelectedManager *selected = selectedManager();
    ZelXShape *shape = selected ? selected->getRecognizedShape() : nullptr;
    if (!shape)
        return;
    selected->clearRecognizedShape();
    const int type = shape->getType();
    if (type == ShapeLine) {
        m_control->setCurrentStatus(ZelSceneControl::StatusNone);
    } else {
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
        m_control->setSelectedData({shape}, false);
        selected->setSelectionPending(true);
        m_view->setInputMode(ZelPainterBase::ModeSelect);
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
    }
    if (MultiOperate *operate = multiOperate())
        operate->finishScaleShapes();

    BuriedPointManager *tracker = usageTracker();
    if (m_recognisedScaling && tracker)
        tracker->trackUseSecondEditTool(type, BuriedPointManager::EditScaleByCorner, {},
                                        BuriedPointManager::NoShapeCode);
    m_recognisedScaling = false;
    if (tracker)
        tracker->trackUseSelect(1);
}

// Everything under way

void InputMngr::clearOperation()
{
    finishText();
    const QStringList strokes = m_drawCommands.keys();
    for (const QString &key : strokes)
        finishDraw(key);
    const QStringList erasers = m_eraserCommands.keys();
    for (const QString &key : erasers)
        finishDraw(key);
}

void InputMngr::cancelOperation()
{
    SelectedManager *selected = selectedManager();
    if (selected && selected->getRecognizedShape()) {
        selected->clearRecognizedShape();
        m_control->clearSelectedItems();
        selected->setSelectionPending(true);
        if (MultiOperate *operate = multiOperate())
            operate->finishScaleShapes();
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
    }
    clearOperation();
    if (m_control) {
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
        m_control->stopOperation();
    }
    if (SelectedManager *remaining = selectedManager())
        remaining->removeRubberBand();
}
