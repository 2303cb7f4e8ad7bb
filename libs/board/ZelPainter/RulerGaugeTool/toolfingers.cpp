/*
 * Turns touch points into the left-button mouse events that the measuring tools handle. A press
 * looks up the tool under the finger and records both in m_fingers; later moves and releases are
 * matched by touch id and go to that tool, even if the finger has left it. When a second finger
 * draws at the edge, the first gets a release and waits, and may be pressed again after the
 * stroke.
 */
#include "RulerGaugeTool/toolfingers.h"

#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

#include <QGraphicsSceneMouseEvent>
#include <QGraphicsView>
#include <QTouchEvent>

#include <algorithm>

namespace {

/** Beside every button. */
constexpr QPointF Nowhere(-1e4, -1e4);

} // namespace

void ToolFingers::handle(const QTouchEvent &event)
{
    // Fingers left from an earlier touch go first, the latest before the others, so that a stroke
    // ends before the finger that holds the tool. A stroke ends at its last known place, the rest
    // beside the buttons.
    if (event.type() == QEvent::TouchBegin || event.type() == QEvent::TouchCancel) {
        while (!m_fingers.isEmpty()) {
            const Finger &lost = m_fingers.last();
            release(lost.id, lost.draws ? lost.last : Nowhere);
        }
    }
    for (const QTouchEvent::TouchPoint &touch : event.touchPoints()) {
        const QPointF scenePos = m_view->mapToScene(m_view->viewport()->mapFromGlobal(touch.screenPos().toPoint()));
        if (touch.state() == Qt::TouchPointPressed)
            press(touch.id(), scenePos);
        else if (touch.state() == Qt::TouchPointMoved)
            move(touch.id(), scenePos);
        else if (touch.state() == Qt::TouchPointReleased)
            release(touch.id(), scenePos);
    }
}

void ToolFingers::press(int id, QPointF scenePos)
{
    QGraphicsScene *scene = m_view->scene();
    QGraphicsItem *item = scene->itemAt(scenePos, m_view->transform());
    auto *tool = item ? dynamic_cast<RulerGaugeToolBaseItem *>(item->topLevelItem()) : nullptr;
    // A tool that has grabbed the mouse is being operated by it, so fingers leave it alone.
    if (!tool || scene->mouseGrabberItem() == tool)
        return;
    const bool draws = tool->drawsAt(tool->mapFromScene(scenePos));
    const auto isOnTool = [tool](const Finger &finger) { return finger.tool == tool; };
    const auto first = std::find_if(m_fingers.begin(), m_fingers.end(), isOnTool);
    if (first != m_fingers.end()) {
        if (!draws || first->draws)
            return; // it helps to hold the tool
        first->isHolding = true;
        // This has to come before the append below, which may move the list's items and invalidate
        // the iterator.
        send(QEvent::GraphicsSceneMouseRelease, *first, Nowhere);
    }
    m_fingers.append({id, tool, draws, false, scenePos, scenePos});
    send(QEvent::GraphicsSceneMousePress, m_fingers.last(), scenePos);
}

void ToolFingers::move(int id, QPointF scenePos)
{
    const int index = indexOf(id);
    if (index < 0)
        return;
    // A waiting finger sends nothing, but its place is kept, since release() may take the tool up
    // again there.
    if (!m_fingers[index].isHolding)
        send(QEvent::GraphicsSceneMouseMove, m_fingers[index], scenePos);
    m_fingers[index].last = scenePos;
}

void ToolFingers::release(int id, QPointF scenePos)
{
    const int index = indexOf(id);
    if (index < 0)
        return;
    const Finger finger = m_fingers.takeAt(index);
    if (finger.isHolding)
        return;
    send(QEvent::GraphicsSceneMouseRelease, finger, scenePos);
    const auto waits = [&finger](const Finger &other) { return other.isHolding && other.tool == finger.tool; };
    const auto holder = std::find_if(m_fingers.begin(), m_fingers.end(), waits);
    // The release may have deleted the tool, which empties the QPointer. A holder that now lies
    // where it would draw goes on waiting, since a press there would not hold the tool.
    if (!finger.tool || holder == m_fingers.end() || finger.tool->drawsAt(finger.tool->mapFromScene(holder->last)))
        return;
    holder->isHolding = false;
    holder->start = holder->last;
    send(QEvent::GraphicsSceneMousePress, *holder, holder->last);
}

/** As the scene would do it for the mouse, of which there is only one. */
void ToolFingers::send(QEvent::Type type, Finger finger, QPointF scenePos)
{
    QGraphicsScene *scene = m_view->scene();
    const bool presses = type == QEvent::GraphicsSceneMousePress;
    // A press starts at the topmost item and climbs through the parents until one accepts it. A
    // move or release goes once to the recorded tool, or nowhere if that is gone.
    QGraphicsItem *item = presses ? scene->itemAt(scenePos, m_view->transform()) : finger.tool.data();
    QGraphicsSceneMouseEvent event(type);
    event.setWidget(m_view->viewport());
    event.setButton(type == QEvent::GraphicsSceneMouseMove ? Qt::NoButton : Qt::LeftButton);
    event.setButtons(type == QEvent::GraphicsSceneMouseRelease ? Qt::NoButton : Qt::LeftButton);
    event.setScenePos(scenePos);
    event.setLastScenePos(finger.last);
    event.setButtonDownScenePos(Qt::LeftButton, finger.start);
    // The tool's buttons hear of a press and leave it to the tool.
    for (; item; item = item->parentItem()) {
        event.setPos(item->mapFromScene(scenePos));
        event.setLastPos(item->mapFromScene(finger.last));
        event.setButtonDownPos(Qt::LeftButton, item->mapFromScene(finger.start));
        event.accept();
        scene->sendEvent(item, &event);
        if (!presses || event.isAccepted())
            return;
    }
}

// Gives -1 for a finger that press() did not record; move() and release() then do nothing.
int ToolFingers::indexOf(int id) const
{
    const auto found = std::find_if(m_fingers.begin(), m_fingers.end(), [id](const Finger &f) { return f.id == id; });
    return found == m_fingers.end() ? -1 : int(found - m_fingers.begin());
}
