/*
 * Turns the movements of a measuring tool into one draw command for a line or an arc. start() ends
 * an earlier drawing and creates the command, drawAlongTool() makes the item with the first point
 * and adds more, and end() finishes it. Screen places are converted to the scene on the way in.
 * Each movement first compares the place of the board on the screen with that at the start, and
 * ends the drawing if it differs. After that m_command is null, and further movements draw
 * nothing.
 */
#include "view/tooldrawing.h"

#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxstrokebase.h"

#include <QPainterPath>
#include <QtMath>

using namespace Board;

/** Between the points of an arc, in scene units. */
static const double arcStep = 1.8879145152307504;
/** In pixels of the board. A hand that only clicks at an edge moves less, and leaves no dot. */
static const double clickLength = 3;

ToolDrawing::ToolDrawing(ZelGraphicsView &view)
    : m_view(view)
{}

bool ToolDrawing::start()
{
    // Only one command is held at a time, so an earlier drawing is finished before m_command gets
    // a new value.
    end();
    m_command = static_cast<CommandDraw *>(createCommand(TypeDraw, m_view.getScene(), &m_view, true));
    m_place = placeOnScreen();
    return m_command;
}

/** The first point makes the item. */
void ToolDrawing::drawAlongTool(ShapeType type, QVector<ZelXTabletPoint> points)
{
    if (!m_command || points.isEmpty())
        return;
    ZelGraphicsScene *scene = m_view.getScene();
    if (!m_command->getItem()) {
        m_command->drawPt(type, points.takeFirst());
        m_command->updateItem(false, true);
        // The tool gives exact points.
        if (auto *stroke = dynamic_cast<ZelXStrokeBase *>(m_command->getItem()))
            stroke->setSmoothEnabled(false);
        scene->addCommand(m_command);
    }
    // The QPointer is asked again, because it becomes null if the command is deleted while the
    // scene handles it.
    if (!m_command || points.isEmpty())
        return;
    m_command->setDrawingPoints(points);
    m_command->updateItem(false, true);
    scene->addCommand(m_command);
}

void ToolDrawing::end()
{
    if (!m_command)
        return;
    CommandDraw *command = m_command;
    // Cleared before the command is finished, so that isDrawing() is false from here on and
    // another call of end() returns at once.
    m_command.clear();
    if (command->getItem()) {
        command->finish();
        m_view.getScene()->addCommand(command);
    } else {
        delete command;
    }
    emit m_view.finishToolDrawing();
}

bool ToolDrawing::isDrawing() const
{
    return m_command;
}

/** From the scene to the screen. */
QTransform ToolDrawing::placeOnScreen() const
{
    const QPoint corner = m_view.mapToGlobal(QPoint());
    return m_view.viewportTransform() * QTransform::fromTranslate(corner.x(), corner.y());
}

/** Its tool no longer lies where it was on the board: the window was moved, or the page turned. */
bool ToolDrawing::isMovedOnScreen() const
{
    return placeOnScreen() != m_place;
}

void ToolDrawing::startLine(QPoint global)
{
    if (m_view.getScene() && start())
        m_lineStart = global;
}

void ToolDrawing::drawLine(QPoint global)
{
    // From 100, 100 to 102, 102 is a length of 2.8, which draws nothing yet. At 103, 100 it is 3,
    // and both points are drawn. Once there is an item, only the new end is passed on.
    if (isMovedOnScreen())
        end();
    else if (m_command && m_command->getItem())
        drawAlongTool(ShapeLine, {toScene(global)});
    else if (QLineF(m_lineStart, global).length() >= clickLength)
        drawAlongTool(isHighlighting() ? ShapeHighlighter : ShapeLine, {toScene(m_lineStart), toScene(global)});
}

/** A line would hide what it should mark. */
bool ToolDrawing::isHighlighting() const
{
    const BoardToolBase *tool = m_view.getBoardToolNew();
    const BoardToolPen *pen = tool ? tool->toBoardToolPen() : nullptr;
    return pen && pen->getShapeType() == ShapeHighlighter;
}

void ToolDrawing::finishLine(QPoint global)
{
    // The point 0, 0 stands for no last point: the line then ends where it was.
    if (!global.isNull())
        drawLine(global);
    end();
}

// The angles are in degrees, as QPainterPath takes them. A quarter of a circle with a radius of
// 100 is about 157 long: that gives 84 points at steps of arcStep, and one more exactly at the
// end. Without an arc, or with values that aren't numbers, the result is empty.
QVector<ZelXTabletPoint> ToolDrawing::getPtsFromArc(QPointF centre, double radius, double startAngle, double endAngle)
{
    QVector<ZelXTabletPoint> points;
    if (startAngle == endAngle || !qIsFinite(startAngle) || !qIsFinite(endAngle) || !(radius > 0))
        return points;
    const QRectF circle(centre.x() - radius, centre.y() - radius, 2 * radius, 2 * radius);
    QPainterPath arc;
    arc.arcMoveTo(circle, startAngle);
    arc.arcTo(circle, startAngle, endAngle - startAngle);
    const double length = arc.length();
    for (double way = 0; way < length; way += arcStep)
        points.append(arc.pointAtPercent(way / length));
    points.append(arc.pointAtPercent(1));
    return points;
}

QPointF ToolDrawing::toScene(QPoint global) const
{
    return m_view.mapToScene(m_view.mapFromGlobal(global));
}

double ToolDrawing::toSceneLength(double viewLength) const
{
    // The length of a mapped line doesn't depend on where the board is scrolled to. At double
    // zoom, 10 pixels are 5 scene units.
    return m_view.viewportTransform().inverted().map(QLineF(0, 0, viewLength, 0)).length();
}

void ToolDrawing::startArc(QPoint centre, double radius, double startAngle, double endAngle)
{
    if (!m_view.getScene() || !start())
        return;
    m_command->clearTracelineOption();
    m_arcCentre = toScene(centre);
    m_arcRadius = toSceneLength(radius);
    m_lastArcAngle = startAngle;
    drawArc(endAngle);
}

void ToolDrawing::drawArc(double angle)
{
    if (isMovedOnScreen()) {
        end();
        return;
    }
    // Before there is an item, m_lastArcAngle stays as it is, so small turns add up. With a radius
    // of 100 pixels the arc begins after about 1.7 degrees.
    const double length = m_arcRadius * qDegreesToRadians(qAbs(angle - m_lastArcAngle));
    if (m_command && !m_command->getItem() && length < toSceneLength(clickLength))
        return;
    drawAlongTool(isHighlighting() ? ShapeHighlighter : ShapeStroke,
                  getPtsFromArc(m_arcCentre, m_arcRadius, m_lastArcAngle, angle));
    m_lastArcAngle = angle;
}

void ToolDrawing::finishArc(double angle, bool circle, QPoint centre, double radius)
{
    // An angle of -1 stands for no last movement.
    if (angle != -1)
        drawArc(angle);
    ZelXShape *arc = m_command ? m_command->getItem() : nullptr;
    // Both are fetched before end() clears m_command. The guard becomes null if the shape is
    // deleted meanwhile, and then arc must not be used.
    const QPointer<ZelXShapeObj> guard = arc ? arc->getShapeObj() : nullptr;
    end();
    // A circle would hide what is marked. The tool in hand may be another one by now.
    if (circle && guard && arc->getType() != ShapeHighlighter)
        replaceByCircle(arc, toScene(centre), toSceneLength(radius));
}

/** The circle takes over the id and the command of the arc: one undo takes it away. */
void ToolDrawing::replaceByCircle(const ZelXShape *arc, QPointF centre, double radius)
{
    ZelXShape *circle = ZelXShape::createShape(ShapeCircle, m_view.getScene());
    if (!circle)
        return;
    // The circle is drawn from corner to corner of the square around it: a centre of 50, 50 and a
    // radius of 20 give 30, 30 and 70, 70.
    const QPointF corner(radius, radius);
    circle->drawPt(centre - corner, false, true);
    circle->drawingPt(centre + corner);
    circle->drawEnd();
    circle->bringToTop();
    replaceOnAllBoards(arc, circle, &m_view);
}
