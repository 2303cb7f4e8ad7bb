/*
 * Draws strokes and shapes with pens: a press makes a draw command and an entry in m_strokes,
 * moves feed it points, and the release finishes it. Steps go to the scene through handOver, which
 * puts off the end of a stroke while the scene is busy with it. A recogniser watches freehand
 * strokes; once it reports a shape, the further moves of that pen scale the shape and its release
 * selects it for the moment. The last methods end whatever is under way, strokes and erasings
 * alike.
 */
#include "input/inputmngr.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commanderaser.h"
#include "commands/newcommands/commandfactory.h"
#include "formsensehandler.h"
#include "multioperate/multioperate.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxshape.h"

#include <QDebug>
#include <QLineF>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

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

/** Shapes that reach from the press to the pointer. */
bool hasExtent(int type)
{
    return type == ShapeRectangle || type == ShapeCircle || type == ShapeEllipse || type == ShapeLine;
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

// Null without a control. A non-null result therefore also proves that m_control is set, which
// callers rely on.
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
    // Set before the area check, so a press outside the drawing area also counts as a pointer that
    // is down.
    m_selecting = true;
    if (hasRecognised(point.id())) {
        m_recognisedScaling = false;
        m_scaleAnchor = QPointF();
    }
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint))
        return;

    // A stroke that never got its release only ends here.
    if (m_strokes.contains(point.id()))
        endStroke(point.id(), point.isConfirmed());
    else
        startDraw(point);
}

void InputMngr::penMove(const ZelXGesturePoint &point)
{
    if (!m_view)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint))
        return;

    // Only the copy loses its confirmed flag. With the press anchor at (100, 100), a move to (102,
    // 102) stays unconfirmed, while (103, 104) is exactly 5 away, ends the pending selection and
    // keeps its own flag.
    ZelXGesturePoint move = point;
    if (isSelectionPending()) {
        if (distance(scenePoint, m_pressAnchor) >= ShakeRange)
            selectedManager()->setSelectionPending(false);
        else
            move.setIsConfirmed(false);
    }
    const auto stroke = m_strokes.find(point.id());
    // A move that arrives while the scene is still busy with this stroke is dropped for drawing,
    // but it can still scale a recognised shape below.
    if (stroke != m_strokes.end() && !stroke->isHandedOver) {
        // Goes before the test of the tap, because it clears the tap once the shape has a size;
        // that same move is then sent with its own flag.
        followPointer(*stroke, point);
        if (stroke->tap)
            move.setIsConfirmed(false);
        // The iterator must not be used after this call: host code behind it may have taken the
        // stroke out of the map.
        doingDraw(stroke->command, move, false);
    }
    if (hasRecognised(point.id()))
        scaleItem(scenePoint);
}

void InputMngr::penRelease(const ZelXGesturePoint &point)
{
    const auto drawn = m_strokes.find(point.id());
    // The release came in the middle of a step. It is kept, and handOver plays it again once the
    // step is over; until then m_selecting stays set.
    if (drawn != m_strokes.end() && drawn->isHandedOver) {
        drawn->release = point;
        return;
    }
    m_selecting = false;
    ZelXGesturePoint release = point;
    if (isSelectionPending()) {
        release.setIsConfirmed(false);
        selectedManager()->setSelectionPending(false);
    }

    if (drawn != m_strokes.end()) {
        // Out of the map before it ends, or host code that runs meanwhile could end it once more.
        Stroke stroke = *drawn;
        m_strokes.erase(drawn);
        // Freehand moves under Shift leave m_lastPressure alone, so the end of the line gets the
        // pressure of the press or of the last step without Shift.
        if (ZelTouch::keyboardModifiers() & Qt::ShiftModifier)
            release.setPressure(m_lastPressure);
        followPointer(stroke, point);
        if (stroke.tap)
            release.setIsConfirmed(false);
        // With its entry gone, handOver finds nothing to mark, so this last step is not put off or
        // ended again.
        doingDraw(stroke.command, release, true);
        // Host code may have deleted the command during the last step; then nothing is finished
        // and no drawing is counted.
        if (finishCommand(stroke.command, release.isConfirmed()) && usageTracker())
            usageTracker()->trackBlackboardDrawing({});
        dropRecogniser(stroke);
    }
    // Has to follow the removal of this pen's stroke: selectRecognisedShape takes a remaining
    // entry for somebody else's drawing and would not select the shape.
    if (hasRecognised(point.id())) {
        m_scaleAnchor = QPointF();
        selectRecognisedShape();
    }
}

// Null without a scene, a view or a command, and also when the first hand-over led to the deletion
// of the command.
Board::CommandDraw *InputMngr::startDraw(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view)
        return nullptr;
    m_view->sendDrawTrack();

    const BoardToolPen *tool = m_view->drawingPen();
    const bool stylus = point.deviceType() == ZelXGesturePoint::Stylus;
    const Qt::KeyboardModifiers modifiers = ZelTouch::keyboardModifiers();
    ShapeType type = m_view->getShapeType();
    if (tool && m_view->inputMode() != ZelPainterBase::ModeHomework)
        type = tool->getShapeType();
    if (type == ShapeStroke && modifiers & Qt::AltModifier) {
        type = ShapeCircle;
        qCInfo(logInput) << "draw circle when alt-key pressed";
    }
    // Comes after the Alt test, so a stroke that became a circle no longer matches. A line style
    // other than solid, or Shift, keeps the plain stroke.
    if (type == ShapeStroke && m_scene->isPressureLine() && (point.isPressureLine() || stylus) &&
        m_scene->getPaintParam()->getLineStyle() == LineSolid && !(modifiers & Qt::ShiftModifier))
        type = ShapePressureStroke;

    // doingDraw asks the history for points only when the device is not a stylus.
    if (!stylus)
        m_history.init(m_view);

    bool confirmed = point.isConfirmed();
    m_pressAnchor = QPointF();
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    // A press beside the pending selection drops it. The anchor lets penMove tell a real stroke
    // from a tap, and the first step stays unconfirmed until that is known.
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
    Stroke stroke;
    // The key is stored as text, so the entry can still be found after the command is gone.
    stroke.key = command->toKeyString();
    stroke.command = command;
    stroke.scenePoint = scenePoint;
    stroke.globalPoint = point.globalPos();
    if (isFreehand(type))
        stroke.recogniser = createRecogniser(point.id(), command);
    // A rectangle pressed at (10, 10) and released at (13, 12) has moved only about 3.6, so the
    // tap remains and its steps and its end go out unconfirmed.
    if (hasExtent(type))
        stroke.tap = scenePoint;
    // Must be in the map before the hand-over, or a release that arrives during the first step
    // would have no entry to wait in.
    m_strokes.insert(point.id(), stroke);
    handOver(command, confirmed && !stroke.tap);
    return command;
}

void InputMngr::doingDraw(Board::CommandDraw *drawCommand, const ZelXGesturePoint &point, bool release)
{
    // Each hand-over to the scene can run host code that ends the stroke or deletes the command.
    const QPointer<Board::CommandDraw> command = drawCommand;
    if (!command || !m_scene || !m_view)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    // m_shapeType belongs to the stroke started last. With several contacts drawing, that may be
    // another one, so the item's own type comes first.
    const int type = command->getItem() ? command->getItem()->getType() : m_shapeType;
    Qt::KeyboardModifiers modifiers = ZelTouch::keyboardModifiers();
    if (isFreehand(type) && modifiers & Qt::ShiftModifier && !release) {
        command->feedPointToItem(ZelXTabletPoint(scenePoint));
        // Moves the history along, so that positions passed under Shift are not fetched as points
        // of the stroke once the key is up.
        if (type == ShapeStroke)
            m_history.setLastPoint(pointerPosition(point));
        return;
    }
    m_lastPressure = point.pressure();
    // Under Shift these strokes take no points, and the last one must not be lost.
    if (release && (type == ShapeStroke || type == ShapeHighlighter))
        modifiers &= ~Qt::ShiftModifier;

    if (type == ShapeStroke) {
        // With one point or none from the item, the history supplies the positions the pointer
        // passed since the last move. The whole batch goes to the scene as a single step.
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
        // Tested for each point, since a hand-over can end the stroke. If the release arrives
        // during the first of three points, handOver finishes the command and the other two are
        // left out.
        if (!command || command->getPhase() == Board::PhaseFinished)
            return;
        command->appendPoint(itemPoint);
        command->updateItem(false, true);
        handOver(command, point.isConfirmed());
    }
}

/**
 * Gives a step to the scene, which may run host code that ends every stroke or keeps the event loop running. What ends
 * this one then comes after the step, or the other boards would get its end first.
 */
void InputMngr::handOver(Board::CommandDraw *command, bool confirmed)
{
    // Taken now, because the command may no longer exist after the step.
    const QString key = command->toKeyString();
    if (Stroke *stroke = findStroke(key))
        stroke->isHandedOver = true;
    m_scene->addCommandDraw(command, confirmed);
    // Looked up afresh: during the step the map may have changed, which makes the earlier pointer
    // useless.
    Stroke *stroke = findStroke(key);
    if (!stroke)
        return;
    stroke->isHandedOver = false;
    // A copy, since penRelease removes the entry that holds it. A release goes before
    // endsAfterwards because it ends the stroke too and brings its last point.
    if (const std::optional<ZelXGesturePoint> release = stroke->release)
        penRelease(*release);
    else if (stroke->endsAfterwards)
        finishDraw(key);
}

// A linear search, as the map is sorted by contact and not by command key. The pointer holds only
// until the map changes.
InputMngr::Stroke *InputMngr::findStroke(const QString &key)
{
    const auto found =
        std::find_if(m_strokes.begin(), m_strokes.end(), [&key](const Stroke &stroke) { return stroke.key == key; });
    return found == m_strokes.end() ? nullptr : &*found;
}

void InputMngr::followPointer(Stroke &stroke, const ZelXGesturePoint &point)
{
    if (!m_view)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    const QPointF step = scenePoint - stroke.scenePoint;
    // Only logged; the step is drawn all the same. Each axis is tested by itself: (51, 0) is
    // logged, (40, 40) is not, though it is about 57 long.
    if (std::abs(step.x()) > SuspiciousStep || std::abs(step.y()) > SuspiciousStep)
        qCInfo(logInput) << "exception draw point : previousPt" << stroke.globalPoint << stroke.scenePoint
                         << "current pt " << point.globalPos() << scenePoint;
    stroke.scenePoint = scenePoint;
    stroke.globalPoint = point.globalPos();
    // Once cleared, the tap does not come back, even if the pointer returns to where it was
    // pressed.
    if (stroke.tap && distance(*stroke.tap, scenePoint) >= ShakeRange)
        stroke.tap.reset();
    if (stroke.recogniser)
        stroke.recogniser->updatePoint(scenePoint);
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
        // The view maps whole pixels only, so the fraction is scaled and added afterwards. For
        // 100.6 the pixel is 101 and the rest -0.4; with a scale of 0.5 that adds -0.2 to the
        // scene point.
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

/** False when the command is gone. */
bool InputMngr::finishCommand(Board::CommandDraw *command, bool confirmed)
{
    if (!command || !m_scene)
        return false;
    // Callers take the stroke out of the map first, so this step goes straight to the scene and
    // needs no handOver.
    command->finish();
    m_scene->addCommandDraw(command, confirmed);
    return true;
}

void InputMngr::dropRecogniser(const Stroke &stroke)
{
    if (stroke.recogniser) {
        stroke.recogniser->stopRecognize();
        // Deleted later, so that a recogniser whose signal is still being delivered does not
        // vanish under it.
        stroke.recogniser->deleteLater();
    }
}

// Ends a stroke where it stands, without a last point, unlike penRelease. An unknown contact is
// ignored, so callers may work through a list of contacts gathered earlier.
void InputMngr::endStroke(quint64 contact, bool confirmed)
{
    const auto drawn = m_strokes.find(contact);
    if (drawn == m_strokes.end())
        return;
    if (drawn->isHandedOver) {
        // The stroke is still in the map when this returns; handOver ends it after the step, and
        // then as confirmed, unless it is still a tap.
        drawn->endsAfterwards = true;
        return;
    }
    const Stroke stroke = *drawn;
    m_strokes.erase(drawn);
    finishCommand(stroke.command, confirmed && !stroke.tap);
    dropRecogniser(stroke);
}

void InputMngr::finishDraw(const QString &key)
{
    // The key member is the command key, while key() of the iterators below is the contact. The
    // end methods want the contact.
    const auto isMeant = [&key](const auto &work) { return work.key == key; };
    const auto stroke = std::find_if(m_strokes.begin(), m_strokes.end(), isMeant);
    if (stroke != m_strokes.end())
        endStroke(stroke.key(), true);
    const auto erasing = std::find_if(m_erasings.begin(), m_erasings.end(), isMeant);
    if (erasing != m_erasings.end())
        finishErasing(erasing.key());
}

// A shape that was recognised while the pen is still down

FormSenseHandler *InputMngr::createRecogniser(quint64 contact, Board::CommandDraw *command)
{
    auto *recogniser = new FormSenseHandler(m_view);
    recogniser->startRecognize(dynamic_cast<QObject *>(command->getItem()), command->toKeyString());
    connect(recogniser, &FormSenseHandler::recognitionFinish, this, [this, contact](ZelXShape *shape) {
        SelectedManager *selected = selectedManager();
        if (!selected)
            return;
        // Somebody else's shape, whose size this pen must not go on with.
        if (selected->getRecognizedShape() && multiOperate())
            multiOperate()->finishScaleShapes();
        m_recognisedScaling = false;
        m_scaleAnchor = QPointF();
        // From here on only this pen scales the shape. It is set before the shape is passed on,
        // along with a fresh anchor, so that no distance from an earlier shape counts.
        m_recognisedContact = contact;
        selected->onRecognitionFinish(shape);
    });
    return recogniser;
}

/** Whether a recognised shape follows this pen. */
bool InputMngr::hasRecognised(quint64 contact) const
{
    // With no contact noted, any pen passes, and the callers then depend on there being no
    // recognised shape. With contact 3 noted, contact 5 gets false.
    return !m_recognisedContact || m_recognisedContact == contact;
}

void InputMngr::scaleItem(QPointF scenePoint)
{
    const SelectedManager *selected = selectedManager();
    ZelXShape *shape = selected ? selected->getRecognizedShape() : nullptr;
    if (!shape)
        return;
    if (m_scaleAnchor.isNull())
        m_scaleAnchor = scenePoint;
    const double way = distance(m_scaleAnchor, scenePoint);
    // The threshold counts only until scaling starts. From an anchor at (200, 200), a move to x =
    // 203 does nothing, 206 scales, and going back to 202 still scales.
    if (!m_recognisedScaling && way < ShakeRange) {
        qCInfo(logInput) << "scaleItem anti-shake2438." << way;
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
    // Forgotten here together with its contact, so that a later release does not select the same
    // shape again.
    selected->clearRecognizedShape();
    m_recognisedContact.reset();
    const int type = shape->getType();
    // The selection would end what somebody else is drawing beside it.
    if (type == ShapeLine || !m_strokes.isEmpty()) {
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
    // Counts as scaling only if a move got past the shake range, so it has to be read before the
    // flag is reset.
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
    finishStrokes();
}

void InputMngr::interruptOperation()
{
    finishCurrentOperationText();
    finishStrokes();
}

void InputMngr::leavePage()
{
    // values() is a copy, so host code may change the map during the loop. The entries themselves
    // are removed by finishStrokes.
    for (const Erasing &erasing : m_erasings.values()) {
        if (const QPointer<Board::CommandEraser> command = erasing.command)
            command->finishErase();
    }
    finishStrokes();
}

void InputMngr::finishStrokes()
{
    // The contacts are copied because endStroke removes entries. A stroke that the scene is busy
    // with is only marked, so m_strokes may not be empty afterwards.
    const QList<quint64> strokes = m_strokes.keys();
    for (const quint64 contact : strokes)
        endStroke(contact, true);
    const QList<quint64> erasings = m_erasings.keys();
    for (const quint64 contact : erasings)
        finishErasing(contact);
}

void InputMngr::cancelOperation()
{
    m_selecting = false; // the release may go to another tool
    SelectedManager *selected = selectedManager();
    // The pen that drew the shape may still be down. Clearing the shape first keeps its later
    // moves from scaling it and its release from selecting it.
    if (selected && selected->getRecognizedShape()) {
        selected->clearRecognizedShape();
        m_control->clearSelectedItems();
        selected->setSelectionPending(true);
        if (MultiOperate *operate = multiOperate())
            operate->finishScaleShapes();
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
    }
    // Takes no stroke back: what is being drawn ends as confirmed, except shapes that are still a
    // tap.
    clearOperation();
    if (m_control) {
        m_control->setCurrentStatus(ZelSceneControl::StatusSelected);
        m_control->stopOperation();
    }
    // Asked for again, since the steps above can run host code and the control may be gone by now.
    if (SelectedManager *remaining = selectedManager())
        remaining->removeRubberBand();
}
