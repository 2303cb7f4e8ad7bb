#include "zelx/zelxtraceline.h"

ZelXTraceline::ZelXTraceline(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXStrokeBase(0, scene, parent)
{}

void ZelXTraceline::drawStraightPt(QPointF point)
{
    if (!m_lastPointValid || !hasPoint() || !isValidPoint(point))
        return;
    stopPanelAcceleration();
    m_straightUsed = true;
    QRectF dirty;
    m_generator->lineTo(point, dirty);
    showLive();
    updateDirtyRect(dirty);
    m_afterStraight = true;
}
