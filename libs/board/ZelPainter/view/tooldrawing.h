#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QPoint>
#include <QPointF>
#include <QPointer>
#include <QTransform>
#include <QVector>

class ZelGraphicsView;
class ZelXShape;
class ZelXTabletPoint;

namespace Board {
class CommandDraw;
} // namespace Board

/**
 * The line or arc that the user draws along a measuring tool: one draw command, as if a pen had drawn it. Owned by the
 * view, whose startDrawLine and the like the tools call. Their places and lengths are those of the screen.
 */
class ToolDrawing
{
public:
    explicit ToolDrawing(ZelGraphicsView &view);

    void startLine(QPoint global);
    void drawLine(QPoint global);
    void finishLine(QPoint global);
    void startArc(QPoint centre, double radius, double startAngle, double endAngle);
    void drawArc(double angle);
    void finishArc(double angle, bool circle, QPoint centre, double radius);
    void end();
    bool isDrawing() const;

    static QVector<ZelXTabletPoint> getPtsFromArc(QPointF centre, double radius, double startAngle, double endAngle);

private:
    bool start();
    void drawAlongTool(ShapeType type, QVector<ZelXTabletPoint> points);
    QTransform placeOnScreen() const;
    bool isMovedOnScreen() const;
    bool isHighlighting() const;
    QPointF toScene(QPoint global) const;
    double toSceneLength(double viewLength) const;
    void replaceByCircle(const ZelXShape *arc, QPointF centre, double radius);

    ZelGraphicsView &m_view;
    QPointer<Board::CommandDraw> m_command;
    /** Where the board was on the screen when it began. */
    QTransform m_place;
    QPoint m_lineStart;
    QPointF m_arcCentre;
    double m_arcRadius = 0;
    /** In degrees. So far the arc is drawn. */
    double m_lastArcAngle = 0;
};
