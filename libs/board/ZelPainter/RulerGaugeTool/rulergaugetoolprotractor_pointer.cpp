/*
 * Gives each press one grip, chosen by gripAt at the moment of pressing and kept until the
 * release, and lets every move act by that grip alone. Arc and Line draw on the board beneath
 * through m_board, while the other grips change the tool itself. A stroke can also end from
 * outside through finishDrawing, so m_grip is reset before the stroke is closed. Angles are
 * measured within the item, and the arc adds up small steps so that it can pass 0 and go beyond a
 * full turn.
 */
#include "RulerGaugeTool/rulergaugetoolprotractor.h"

#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "ZelPainterBase/painterinterface.h"

#include <QGraphicsSceneMouseEvent>

#include <cmath>

// Even at 240 the close and rotate buttons stay 76 away from the centre to either side, clear of
// the small circle around it.
static constexpr double SmallestRadius = 240;
static constexpr double LargestRadius = 430;

// The order decides where areas overlap. The close and rotate buttons reach down into the line
// zone and must win over it, and at the ends of the straight edge, where both drawing zones meet,
// the arc wins.
RulerGaugeToolProtractor::Grip RulerGaugeToolProtractor::gripAt(QPointF pos) const
{
    if (resizeButtonRect().contains(pos))
        return Grip::ResizeButton;
    if (rotateButtonRect().contains(pos))
        return Grip::RotateButton;
    if (closeButtonRect().contains(pos))
        return Grip::CloseButton;
    if (m_scene->hasPen() && isInArcZone(pos))
        return Grip::Arc;
    if (m_scene->hasPen() && lineZone().contains(pos))
        return Grip::Line;
    if (firstMarkerRect().contains(pos))
        return Grip::FirstMarker;
    if (secondMarkerRect().contains(pos))
        return Grip::SecondMarker;
    return Grip::Body;
}

bool RulerGaugeToolProtractor::drawsAt(QPointF itemPoint) const
{
    const Grip grip = gripAt(itemPoint);
    return grip == Grip::Arc || grip == Grip::Line;
}

void RulerGaugeToolProtractor::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    if (!startPress(event))
        return;
    const QPointF pos = event->pos();
    const Grip grip = gripAt(pos);
    if (grip == Grip::Arc || grip == Grip::Line) {
        // Without a board m_grip stays None, so the moves that follow do nothing.
        if (!findBoard(pos))
            return;
        m_grip = grip;
        m_pressPos = pos;
        activateBoard();
        if (grip == Grip::Arc)
            startArc(pos);
        else
            m_board->startDrawLine(linePoint(pos));
        return;
    }
    m_grip = grip;
    // A marker jumps to the pointer on the first move, and closing waits for the release, so
    // neither needs a drag offset.
    if (grip == Grip::CloseButton || grip == Grip::FirstMarker || grip == Grip::SecondMarker)
        return;
    // Kept in scene coordinates, so that the body follows the pointer from where it was taken hold
    // of instead of jumping to it.
    m_dragOffset = event->scenePos() - mapToScene(dragAnchor());
    clearLabel();
    sendState();
}

void RulerGaugeToolProtractor::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    const QPointF pos = event->pos();
    switch (m_grip) {
    case Grip::None:
    case Grip::CloseButton:
        return;
    case Grip::Body:
        dragInside(event, m_dragOffset);
        clearLabel();
        break;
    case Grip::Arc:
        continueArc(pos);
        break;
    case Grip::Line:
        continueLine(pos);
        break;
    case Grip::ResizeButton:
        // Lit by the first move rather than the press, so a mere click does not flash; endPress
        // puts it out.
        m_resizeButton->setActiveState(true);
        resizeWith(event);
        break;
    case Grip::RotateButton:
        m_rotateButton->setActiveState(true);
        turnAround(centerPoint(), event);
        break;
    case Grip::FirstMarker:
        m_firstAngle = armAngleAt(pos);
        updateMarkers();
        break;
    case Grip::SecondMarker:
        m_secondAngle = armAngleAt(pos);
        updateMarkers();
        break;
    }
    sendState();
}

void RulerGaugeToolProtractor::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // Has to be worked out before endPress clears m_grip. Sliding off the button before letting go
    // cancels the closing.
    const bool closes = m_grip == Grip::CloseButton && closeButtonRect().contains(event->pos());
    if (m_grip == Grip::Arc && m_board) {
        // Cleared before the board is called, so that finishDrawing finds no stroke and cannot end
        // this one twice.
        m_grip = Grip::None;
        m_board->finishDrawArc(m_arcStartAngle + m_arcSweep, m_fullCircle, toScreen(centerPoint()), arcRadius());
    } else if (m_grip == Grip::Line && m_board) {
        m_grip = Grip::None;
        m_board->finishDrawLine(linePoint(event->pos()));
    }
    endPress();
    if (closes)
        requestClose(); // nothing of the tool may be touched afterwards
}

void RulerGaugeToolProtractor::endPress()
{
    RulerGaugeToolBaseItem::endPress();
    m_grip = Grip::None;
    m_resizeButton->setActiveState(false);
    m_rotateButton->setActiveState(false);
}

// Ends a stroke without a release, as when a remote change moves the edge or the scene removes the
// tool. Does nothing if no stroke is running.
void RulerGaugeToolProtractor::finishDrawing()
{
    if (m_grip != Grip::Arc && m_grip != Grip::Line)
        return;
    m_grip = Grip::None;
    RulerGaugeToolBaseItem::finishDrawing();
}

/** Pulling upwards enlarges. */
void RulerGaugeToolProtractor::resizeWith(const QGraphicsSceneMouseEvent *event)
{
    // Both places are in the item's own coordinates, so upwards means towards the curved edge
    // however the tool is turned. Going from y 200 to 190 adds 10.
    const double radius = outerRadius() + event->lastPos().y() - event->pos().y();
    setRadius(qBound(SmallestRadius, radius, LargestRadius));
}

double RulerGaugeToolProtractor::angleAt(QPointF pos) const
{
    const QPointF way = pos - centerPoint();
    // Gives 0 up to but not including 360: 90 above the centre, 180 to the left, 270 below.
    return QLineF(0, 0, 1, 0).angleTo(QLineF(QPointF(), way));
}

/** Below the straight edge an arm stops at the nearer end. */
double RulerGaugeToolProtractor::armAngleAt(QPointF pos) const
{
    const double angle = angleAt(pos);
    // 200 becomes 180 and 300 becomes 0; exactly 270 still goes to 180.
    return angle <= 180 ? angle : angle <= 270 ? 180 : 0;
}

// Strokes along the edges

/** Half a pen's width outside the curved edge. */
double RulerGaugeToolProtractor::arcRadius() const
{
    return boardLength(outerRadius() + penOffset());
}

QPoint RulerGaugeToolProtractor::linePoint(QPointF pos) const
{
    // Takes only the place along the edge from the pointer, so the line stays straight however the
    // hand wavers.
    return toScreen({pos.x(), centerPoint().y() + penOffset()});
}

void RulerGaugeToolProtractor::startArc(QPointF pos)
{
    m_arcStartAngle = angleOnScreen(angleAt(pos));
    m_arcMinAngle = m_arcMaxAngle = m_arcStartAngle;
    m_arcSweep = 0;
    m_fullCircle = false;
    m_arcPos = pos;
    m_board->startDrawArc(toScreen(centerPoint()), arcRadius(), m_arcStartAngle, m_arcStartAngle + 0.1);
}

/** Nobody knows which way a half turn went, so it counts with the next step. */
void RulerGaugeToolProtractor::continueArc(QPointF pos)
{
    // The remainder takes the short way across 0: from 359 to 2 is a step of 3, not -357.
    const double step = std::remainder(angleAt(pos) - angleAt(m_arcPos), 360);
    if (!m_board || qAbs(step) == 180)
        return;
    m_arcPos = pos;
    m_arcSweep += step;
    const double angle = m_arcStartAngle + m_arcSweep;
    // The span covers all that was drawn, even when the pointer turns back: sweeping to +100 and
    // then to -20 gives 120. It cannot shrink, so a full circle stays full.
    m_arcMinAngle = qMin(m_arcMinAngle, angle);
    m_arcMaxAngle = qMax(m_arcMaxAngle, angle);
    const double span = m_arcMaxAngle - m_arcMinAngle;
    m_fullCircle = m_fullCircle || span > 360;
    m_board->processDrawArc(angle);
    showLabel(QString::number(int(qMin(span, 360.0) + 0.5)) + QStringLiteral("°"));
}

void RulerGaugeToolProtractor::continueLine(QPointF pos)
{
    if (!m_board)
        return;
    m_board->processDrawLine(linePoint(pos));
    showLabel(lengthText(qAbs(pos.x() - m_pressPos.x())));
}
