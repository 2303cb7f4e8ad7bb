// What the view leaves to its parts.

#include "view/tooldrawing.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtypes.h"

// Lines and arcs along the measuring tools

void ZelGraphicsView::startDrawLine(QPoint global)
{
    m_toolDrawing->startLine(global);
}

void ZelGraphicsView::processDrawLine(QPoint global)
{
    m_toolDrawing->drawLine(global);
}

void ZelGraphicsView::finishDrawLine(QPoint global)
{
    m_toolDrawing->finishLine(global);
}

void ZelGraphicsView::startDrawArc(QPoint centre, double radius, double startAngle, double endAngle)
{
    m_toolDrawing->startArc(centre, radius, startAngle, endAngle);
}

void ZelGraphicsView::processDrawArc(double angle)
{
    m_toolDrawing->drawArc(angle);
}

void ZelGraphicsView::finishDrawArc(double angle, bool circle, QPoint centre, double radius)
{
    m_toolDrawing->finishArc(angle, circle, centre, radius);
}

QVector<ZelXTabletPoint> ZelGraphicsView::getPtsFromArc(QPointF centre, double radius, double startAngle,
                                                        double endAngle)
{
    return ToolDrawing::getPtsFromArc(centre, radius, startAngle, endAngle);
}
