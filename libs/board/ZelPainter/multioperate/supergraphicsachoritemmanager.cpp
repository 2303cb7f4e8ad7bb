/*
 * Edits one shape group through its handles, passing corner drags and turns to the view as a
 * start, running steps and a finish. m_change tells which of the two is open, and a step or an end
 * without its start is ignored. The last point and angle are kept so that stop can finish an open
 * change where it stands.
 */
#include "multioperate/supergraphicsachoritemmanager.h"

#include "commands/newcommands/commandheader.h"
#include "multioperate/zelgraphicsitencorner.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsview.h"

#include <utility>

SuperGraphicsAchorItemManager::SuperGraphicsAchorItemManager(ZelXShapeGroup *group, ZelGraphicsView *view,
                                                             ZelSceneControl *control)
    : SelectionHandles(control, view, control)
    , m_group(group)
{
    const auto make = [control](ZelGraphicsItenCorner::Kind kind, int corner) {
        auto handle = std::make_unique<ZelGraphicsItenCorner>(kind, corner, control);
        handle->hide();
        return handle;
    };
    m_menuButton = make(ZelGraphicsItenCorner::MenuButton, 0);
    m_rotateButton = make(ZelGraphicsItenCorner::RotateButton, 0);
    for (const shapeGroupCorner &corner : group->getCorners()) {
        // Skipped corners make the place in m_corners differ from the corner's index: with 0, 1
        // and 3 valid, the third handle carries 3. Hence the handle keeps the index itself.
        if (corner.isValid)
            m_corners.push_back(make(ZelGraphicsItenCorner::GroupCorner, corner.index));
    }
}

SuperGraphicsAchorItemManager::~SuperGraphicsAchorItemManager()
{
    // Done in the destructor's body, while the base still holds the rotate button that a last turn
    // sets.
    stop();
}

void SuperGraphicsAchorItemManager::updatePosition(const QRectF &range)
{
    if (!m_group)
        return;
    const QVector<shapeGroupCorner> corners = m_group->getCorners();
    for (const auto &handle : m_corners) {
        // The index serves as position in the group's list; value() gives a default corner if the
        // list has become too short.
        const shapeGroupCorner corner = corners.value(handle->cornerIndex());
        handle->setScenePos(QPointF(m_group->getX() + corner.x, m_group->getY() + corner.y));
    }
    placeButtons(range);
}

void SuperGraphicsAchorItemManager::startDragCorner(QPointF scenePoint)
{
    // Returning here leaves m_change as it was, so the later steps of a drag on a locked group do
    // nothing.
    if (!m_group || m_group->isLockAll())
        return;
    m_change = ChangeCorner;
    // Origin and corners are frozen for the whole drag, so steps do not add up even if the group
    // moves meanwhile.
    m_dragOrigin = QPointF(m_group->getX(), m_group->getY());
    m_dragCorners = m_group->getCorners();
    moveCorner(scenePoint, Board::PhaseStart);
}

void SuperGraphicsAchorItemManager::dragCorner(QPointF scenePoint)
{
    if (m_change == ChangeCorner)
        moveCorner(scenePoint, Board::PhaseRunning);
}

void SuperGraphicsAchorItemManager::endDragCorner(QPointF scenePoint)
{
    // Cleared before the last step goes out, so a second end, or a stop after it, sends no second
    // finish.
    if (std::exchange(m_change, ChangeNone) == ChangeCorner)
        moveCorner(scenePoint, Board::PhaseFinished);
}

void SuperGraphicsAchorItemManager::moveCorner(QPointF scenePoint, int phase)
{
    m_lastPoint = scenePoint;
    QVector<shapeGroupCorner> corners = m_dragCorners;
    for (shapeGroupCorner &corner : corners) {
        if (corner.index != getHitCorner())
            continue;
        // Corners are relative to the group: with the origin at (100, 50), a pointer at (130, 90)
        // gives (30, 40). The others keep their starting values.
        corner.x = float(scenePoint.x() - m_dragOrigin.x());
        corner.y = float(scenePoint.y() - m_dragOrigin.y());
    }
    m_view->processShape(m_dragOrigin.x(), m_dragOrigin.y(), m_group, getHitCorner(), corners, phase);
}

void SuperGraphicsAchorItemManager::startRotate(double angle)
{
    if (!m_group || m_group->isLockAll())
        return;
    m_change = ChangeAngle;
    turn(angle, Board::PhaseStart);
}

void SuperGraphicsAchorItemManager::rotating(double angle)
{
    if (m_change == ChangeAngle)
        turn(angle, Board::PhaseRunning);
}

void SuperGraphicsAchorItemManager::endRotate(double angle)
{
    if (std::exchange(m_change, ChangeNone) == ChangeAngle)
        turn(angle, Board::PhaseFinished);
}

void SuperGraphicsAchorItemManager::turn(double angle, int phase)
{
    m_lastAngle = angle;
    setRotateAngle(angle);
    m_view->rotateShape(m_group, angle, phase);
}

void SuperGraphicsAchorItemManager::stop()
{
    // At most one of these two calls does anything, since m_change holds a single kind.
    endDragCorner(m_lastPoint);
    endRotate(m_lastAngle);
}
