/*
 * Passes the control of accelerated strokes on to m_strokeAccelerate. That object is optional, and
 * without it each of these calls does nothing.
 */
#include "zelgraphicsview.h"

#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zelsettings.h"
#include "accelerate/strokeaccelerate.h"

// Panels that draw strokes themselves

void ZelGraphicsView::accelerateCurve(signed char on)
{
    if (!m_strokeAccelerate)
        return;
    // The setting is read only where painter acceleration exists. It can only switch off: when it
    // is true, whatever the caller passed becomes 0, otherwise the value goes on unchanged.
    const bool isSwitchedOff =
        ZelTouch::hasPainterAccelerate() &&
        ZelSettings::instance()->getLocalThenNet(QStringLiteral("brushAccelerationDisable"), false).toBool();
    m_strokeAccelerate->accelerateCurve(isSwitchedOff ? 0 : on);
}

void ZelGraphicsView::accelerateCurveMiscStatus(bool first, bool second)
{
    if (m_strokeAccelerate)
        m_strokeAccelerate->accelerateCurveMiscStatus(first, second);
}

void ZelGraphicsView::applyHiteVisionSDKAccelerate(const QPointF &point, int width, const QColor &colour)
{
    if (m_strokeAccelerate)
        m_strokeAccelerate->applyHiteVisionSDKAccelerate(point, width, colour);
}

void ZelGraphicsView::revertHiteVisionSDKAccelerate()
{
    if (m_strokeAccelerate)
        m_strokeAccelerate->revertHiteVisionSDKAccelerate();
}
