// Lines and arcs along the measuring tools. Each becomes one draw command, as if a pen had drawn it.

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

bool ZelGraphicsView::startToolDrawing()
{
    // Ends a drawing that is still open, so that there is at most one command in progress.
    endToolDrawing();
    m_toolDrawing = static_cast<CommandDraw *>(createCommand(TypeDraw, getScene(), this, true));
    // Remembered for isMovedOnScreen, which compares later points against it.
    m_toolDrawingPlace = placeOnScreen();
    return m_toolDrawing;
}

/** The first point makes the item. */
void ZelGraphicsView::drawAlongTool(ShapeType type, QVector<ZelXTabletPoint> points)
{
    if (!m_toolDrawing || points.isEmpty())
        return;
    ZelGraphicsScene *scene = getScene();
    if (!m_toolDrawing->getItem()) {
        // takeFirst removes the point from this method's own copy, so the second part below adds
        // only the points that follow. A call with a single point ends after this block.
        m_toolDrawing->drawPt(type, points.takeFirst());
        m_toolDrawing->updateItem(false, true);
        // The tool gives exact points.
        if (auto *stroke = dynamic_cast<ZelXStrokeBase *>(m_toolDrawing->getItem()))
            stroke->setSmoothEnabled(false);
        scene->addCommand(m_toolDrawing);
    }
    // Tested again because m_toolDrawing is a guarded pointer: it turns null if the command was
    // deleted while addCommand ran.
    if (!m_toolDrawing || points.isEmpty())
        return;
    m_toolDrawing->setDrawingPoints(points);
    m_toolDrawing->updateItem(false, true);
    scene->addCommand(m_toolDrawing);
}

void ZelGraphicsView::endToolDrawing()
{
    if (!m_toolDrawing)
        return;
    CommandDraw *command = m_toolDrawing;
    // Cleared before the command is finished, so a nested call returns at the check above instead
    // of finishing it twice.
    m_toolDrawing.clear();
    if (command->getItem()) {
        command->finish();
        getScene()->addCommand(command);
    } else {
        // Without an item the command was never handed to the scene, so it is still ours to
        // delete.
        delete command;
    }
    emit finishToolDrawing();
}

/** From the scene to the screen. */
QTransform ZelGraphicsView::placeOnScreen() const
{
    const QPoint corner = mapToGlobal(QPoint());
    // The left transform is applied first: at scale 2, unscrolled and with the corner at x = 30,
    // scene x = 100 lands on screen x = 230.
    return viewportTransform() * QTransform::fromTranslate(corner.x(), corner.y());
}

/** Its tool no longer lies where it was on the board: the window was moved, or the page turned. */
bool ZelGraphicsView::isMovedOnScreen() const
{
    // The comparison covers the whole transform, so a changed scale counts as moved too.
    return placeOnScreen() != m_toolDrawingPlace;
}

void ZelGraphicsView::startDrawLine(QPoint global)
{
    if (getScene() && startToolDrawing())
        drawAlongTool(ShapeLine, {mapToScene(mapFromGlobal(global))});
}

void ZelGraphicsView::processDrawLine(QPoint global)
{
    // Once ended, further points are ignored until the next start, because m_toolDrawing is null.
    if (isMovedOnScreen())
        endToolDrawing();
    else
        drawAlongTool(ShapeLine, {mapToScene(mapFromGlobal(global))});
}

void ZelGraphicsView::finishDrawLine(QPoint global)
{
    // QPoint is null at (0, 0), so that value means there is no last point to add.
    if (!global.isNull())
        processDrawLine(global);
    endToolDrawing();
}

QVector<ZelXTabletPoint> ZelGraphicsView::getPtsFromArc(QPointF centre, double radius, double startAngle,
                                                        double endAngle)
{
    QVector<ZelXTabletPoint> points;
    // An arc without length would make the division by length below invalid. Writing !(radius > 0)
    // also rejects NaN.
    if (startAngle == endAngle || !qIsFinite(startAngle) || !qIsFinite(endAngle) || !(radius > 0))
        return points;
    const QRectF circle(centre.x() - radius, centre.y() - radius, 2 * radius, 2 * radius);
    QPainterPath arc;
    arc.arcMoveTo(circle, startAngle);
    // Angles are in degrees, and the sweep is their plain difference. Going from 350 to 370 draws
    // 20 degrees, but from 350 to 10 it runs 340 degrees backwards, so callers must count on past
    // 360.
    arc.arcTo(circle, startAngle, endAngle - startAngle);
    const double length = arc.length();
    // An arc of length 5 gives points at 0, about 1.89 and about 3.78; the exact end is added
    // after the loop, so the last gap may be shorter.
    for (double way = 0; way < length; way += arcStep)
        points.append(arc.pointAtPercent(way / length));
    points.append(arc.pointAtPercent(1));
    return points;
}

double ZelGraphicsView::toSceneLength(double viewLength) const
{
    // Measured horizontally: at a horizontal scale of 2, a length of 100 becomes 50.
    return viewportTransform().inverted().map(QLineF(0, 0, viewLength, 0)).length();
}

void ZelGraphicsView::startDrawArc(QPoint centre, double radius, double startAngle, double endAngle)
{
    if (!getScene() || !startToolDrawing())
        return;
    m_toolDrawing->clearTracelineOption();
    m_arcCentre = mapToScene(mapFromGlobal(centre));
    m_arcRadius = toSceneLength(radius);
    // Must be set before processDrawArc, which draws from this angle to the one it is given.
    m_lastArcAngle = startAngle;
    processDrawArc(endAngle);
}

void ZelGraphicsView::processDrawArc(double angle)
{
    if (isMovedOnScreen()) {
        endToolDrawing();
        return;
    }
    // Adds just the section since the last angle. An unchanged angle gives no points, and nothing
    // is drawn.
    drawAlongTool(ShapeStroke, getPtsFromArc(m_arcCentre, m_arcRadius, m_lastArcAngle, angle));
    m_lastArcAngle = angle;
}

void ZelGraphicsView::finishDrawArc(double angle, bool circle, QPoint centre, double radius)
{
    // -1 stands for no last angle.
    if (angle != -1)
        processDrawArc(angle);
    ZelXShape *arc = m_toolDrawing ? m_toolDrawing->getItem() : nullptr;
    // The item is fetched before endToolDrawing clears the command, and the guard tells afterwards
    // whether the shape still exists.
    const QPointer<ZelXShapeObj> guard = arc ? arc->getShapeObj() : nullptr;
    endToolDrawing();
    if (circle && guard)
        replaceByCircle(arc, mapToScene(mapFromGlobal(centre)), toSceneLength(radius));
}

/** The circle takes over the id and the command of the arc: one undo takes it away. */
void ZelGraphicsView::replaceByCircle(const ZelXShape *arc, QPointF centre, double radius)
{
    ZelXShape *circle = ZelXShape::createShape(ShapeCircle, getScene());
    if (!circle)
        return;
    // The circle is drawn through its bounding square: centre (50, 40) with radius 10 goes from
    // (40, 30) to (60, 50).
    const QPointF corner(radius, radius);
    circle->drawPt(centre - corner, false, true);
    circle->drawingPt(centre + corner);
    circle->drawEnd();
    circle->bringToTop();
    replaceOnAllBoards(arc, circle, this);
}
