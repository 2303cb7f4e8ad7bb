#include "zelx/zelxtraceline.h"

#include "zelx/ubgeometryutils.h"

ZelXTraceline::ZelXTraceline(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXStrokeBase(0, scene, parent)
{}

void ZelXTraceline::drawEnd()
{
    // The straight piece may only have been shown, and it leaves no tail behind where the points alone give one.
    if (m_straightUsed && !isDrawFinished() && hasPoint())
        redrawCurve();
    ZelXStrokeBase::drawEnd();
}

void ZelXTraceline::drawStraightPt(QPointF point)
{
    if (!m_lastPointValid || !hasPoint() || !UBGeometryUtils::isBoardPoint(point))
        return;
    stopPanelAcceleration();
    m_straightUsed = true;
    QRectF dirty;
    m_generator->lineTo(point, dirty);
    showLive();
    updateDirtyRect(dirty);
    m_afterStraight = true;
}
