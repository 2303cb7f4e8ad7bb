/*
 * Turns mouse input on the compasses into opening, turning, drawing, moving, locking or closing. A
 * press settles m_grip through gripAt and stores what that grip needs, moves act on it and send
 * the state, and the release ends it. Once m_grip is None, further moves do nothing until the next
 * press. Opening works with scene positions, turning with positions in the tool's own coordinates,
 * which rotate along with it.
 */
#include "RulerGaugeTool/rulergaugetoolcompasses.h"

#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "ZelPainterBase/painterinterface.h"

#include <QGraphicsSceneMouseEvent>
#include <QtMath>

#include <cmath>

static constexpr double WidestHalfAngle = 62.86918; // the tips stand 550 apart
static constexpr double LeastDistance = 2;          // nearer to the needle a pointer has no direction

namespace {

/** Clockwise on the screen, in degrees. */
double directionOf(QPointF way)
{
    return qRadiansToDegrees(std::atan2(way.y(), way.x()));
}

double lengthOf(QPointF way)
{
    return std::hypot(way.x(), way.y());
}

} // namespace

RulerGaugeToolCompasses::Grip RulerGaugeToolCompasses::gripAt(QPointF pos) const
{
    const auto isIn = [pos](const QPolygonF &area) { return area.containsPoint(pos, Qt::OddEvenFill); };
    // Asked before the pencil, whose area also covers the middle of this button; the other way
    // round a press there would draw.
    if (isIn(legButtonArea()))
        return m_locked ? Grip::Turning : Grip::Opening;
    if (isIn(pencilArea()))
        return Grip::Pencil;
    if (isIn(closeButtonArea()))
        return Grip::CloseButton;
    if (isIn(lockButtonArea()))
        return Grip::Padlock;
    return Grip::Body;
}

bool RulerGaugeToolCompasses::drawsAt(QPointF itemPoint) const
{
    return gripAt(itemPoint) == Grip::Pencil;
}

void RulerGaugeToolCompasses::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    if (!startPress(event))
        return;
    m_pressPos = event->pos();
    m_grip = gripAt(m_pressPos);
    m_arcSweep = m_turnMin = m_turnMax = 0;
    switch (m_grip) {
    case Grip::Opening:
        startOpening(m_pressPos);
        break;
    case Grip::Pencil:
        startArc();
        break;
    case Grip::Body:
        m_dragOffset = event->scenePos() - mapToScene(dragAnchor());
        sendState();
        break;
    default:
        break;
    }
}

void RulerGaugeToolCompasses::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    switch (m_grip) {
    case Grip::Opening:
        openTo(event->scenePos());
        break;
    case Grip::Turning:
    case Grip::Pencil:
        turnTo(event->pos());
        break;
    case Grip::Body:
        dragInside(event, m_dragOffset);
        break;
    default:
        return;
    }
    m_legButton->setActiveState(m_grip != Grip::Body);
    sendState();
}

void RulerGaugeToolCompasses::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // Both values are needed after endPress, which resets m_grip.
    const Grip grip = m_grip;
    const bool isSamePlace = gripAt(event->pos()) == grip;
    if (grip == Grip::Pencil && m_board) {
        // Cleared first, so that a call of finishDrawing from here on returns at once and the arc
        // is not ended twice.
        m_grip = Grip::None;
        // The span between the extremes decides on the circle, not the end of the stroke: turning
        // to -200 and then to 170 spans 370 and closes it.
        m_board->finishDrawArc(m_arcStartAngle + m_arcSweep, m_turnMax - m_turnMin > 360, toScreen(needlePoint()),
                               boardLength(m_radius));
    }
    endPress();
    if (grip == Grip::Padlock && isSamePlace) {
        setLocked(!m_locked);
        sendState();
    } else if (grip == Grip::CloseButton && isSamePlace) {
        requestClose(); // nothing of the tool may be touched afterwards
    }
}

void RulerGaugeToolCompasses::endPress()
{
    RulerGaugeToolBaseItem::endPress();
    m_grip = Grip::None;
    m_legButton->setActiveState(false);
}

void RulerGaugeToolCompasses::finishDrawing()
{
    if (m_grip != Grip::Pencil)
        return;
    m_grip = Grip::None;
    RulerGaugeToolBaseItem::finishDrawing();
}

// The opening

void RulerGaugeToolCompasses::startOpening(QPointF pos)
{
    const QPointF way = pos - pencilPoint();
    // Both directions have length one, so these are plain distances. They hold while the leg
    // swings, as the point is fixed to it.
    m_grabbedPoint = {QPointF::dotProduct(way, alongPencil()), QPointF::dotProduct(way, acrossPencil())};
}

/** The legs open until the grabbed point is as far from the needle as the pointer, and then turn it there. */
void RulerGaugeToolCompasses::openTo(QPointF pointerInScene)
{
    // Read before m_halfAngle changes, because needlePoint depends on it and pos() is adjusted
    // only at the end.
    const QPointF needle = pos() + needlePoint();
    const QPointF way = pointerInScene - needle;
    // The triangle of needle, hinge and grabbed point
    const QPointF fromHinge(LegLength - m_grabbedPoint.x(), m_grabbedPoint.y());
    const double reach = lengthOf(fromHinge);
    const double distance = lengthOf(way);
    // Law of cosines for the angle at the hinge. A pointer too far away or too near gives a value
    // outside -1 to 1, which is bounded before acos.
    const double cosine = (LegLength * LegLength + reach * reach - distance * distance) / (2 * LegLength * reach);
    const double atHinge = qRadiansToDegrees(std::acos(qBound(-1.0, cosine, 1.0)));
    // The grabbed point lies off the leg's inner edge, so its own angle is taken away first.
    // Grabbed at (123, 31) with the pointer 309 from the needle, about 72.2 less 9.5 leaves 62.8,
    // or 31.4 for each leg.
    m_halfAngle = qBound(0.0, (atHinge - directionOf(fromHinge)) / 2, WidestHalfAngle);
    const QPointF grabbed =
        QPointF(opening(), 0) + alongPencil() * m_grabbedPoint.x() + acrossPencil() * m_grabbedPoint.y();
    const double turned = distance > LeastDistance ? directionOf(way) - directionOf(grabbed) : rotation();
    setCompassGeometry(needle, opening(), turned);
}

// Turning and drawing

void RulerGaugeToolCompasses::startArc()
{
    if (m_radius < 1 || !findBoard(pencilPoint())) {
        m_grip = Grip::Turning; // without ink
        return;
    }
    activateBoard();
    m_arcStartAngle = angleOnScreen(0);
    // Starts with a tenth of a degree, so that the arc has some length before the first move.
    m_board->startDrawArc(toScreen(needlePoint()), boardLength(m_radius), m_arcStartAngle, m_arcStartAngle + 0.1);
}

/** Nobody knows which way a half turn went, so it counts with the next step. */
void RulerGaugeToolCompasses::turnTo(QPointF pos)
{
    const QPointF needle = needlePoint();
    // Counter-clockwise is positive, and remainder takes the short way round: from -170 to 175 is
    // a step of 15, not -345.
    const double step = std::remainder(directionOf(m_pressPos - needle) - directionOf(pos - needle), 360);
    if (qAbs(step) == 180)
        return;
    // Never wrapped, unlike the rotation, so that more than a full turn can be told from a short
    // arc.
    m_arcSweep += step;
    m_turnMin = qMin(m_turnMin, m_arcSweep);
    m_turnMax = qMax(m_turnMax, m_arcSweep);
    if (m_grip == Grip::Pencil && m_board)
        m_board->processDrawArc(m_arcStartAngle + m_arcSweep);
    // Brings the pressed point back under the pointer, so m_pressPos stays the reference for the
    // next step.
    setRotation(std::fmod(rotation() - step, 360));
}
