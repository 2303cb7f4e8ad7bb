// What is dragged snaps to the other items, and what is turned to right angles.

#include "ZelTouchSupport/zeltouch.h"
#include "multioperate/achoritemmanager.h"
#include "multioperate/graphicsitemalignmgr.h"
#include "multioperate/multioperate.h"
#include "multioperate/supergraphicsachoritemmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxpixmap.h"

#include <QtMath>

#include <cmath>

namespace {

/** Flat items follow a snap a long way in proportion; further than this from the pointer they don't. */
constexpr double LongestSnap = 16;

/** Turned items stick at right angles, this many degrees to both sides. */
constexpr double AngleReach = 5.0;

/** The edges that stay where they are while a corner is dragged. */
quint32 fixedGuides(int corner)
{
    switch (corner) {
    case HandleTopLeft:
        return GraphicsItemAlignMgr::GuideBottom | GraphicsItemAlignMgr::GuideRight;
    case HandleTopRight:
        return GraphicsItemAlignMgr::GuideBottom | GraphicsItemAlignMgr::GuideLeft;
    case HandleBottomRight:
        return GraphicsItemAlignMgr::GuideTop | GraphicsItemAlignMgr::GuideLeft;
    case HandleBottomLeft:
        return GraphicsItemAlignMgr::GuideTop | GraphicsItemAlignMgr::GuideRight;
    default:
        return 0;
    }
}

/** Where the corner goes to snap, in proportion to the size of the item. */
QPointF cornerSnap(const GraphicsItemAlignMgr::AlignResult &found, QSizeF size, int corner)
{
    // A centre moves half as far as the corner.
    const bool isCentreX = found.horizontalAlignment == GraphicsItemAlignMgr::GuideHorizontalCentre;
    const bool isCentreY = found.verticalAlignment == GraphicsItemAlignMgr::GuideVerticalCentre;
    const double x = found.xOffset * (isCentreX ? 2 : 1);
    const double y = found.yOffset * (isCentreY ? 2 : 1);
    const double falling = corner == HandleTopLeft || corner == HandleBottomRight ? 1 : -1;
    // The longer side sets the size, so its own guides come first.
    if (size.width() >= size.height()) {
        if (found.horizontalAlignment)
            return {x, falling * x * size.height() / size.width()};
        return {falling * y * size.width() / size.height(), y};
    }
    if (found.verticalAlignment)
        return {falling * y * size.width() / size.height(), y};
    return {x, falling * x * size.height() / size.width()};
}

} // namespace

void ZelSceneControl::setAlignInfo()
{
    QList<ZelXShape *> ignored = getOperatingData();
    if (ZelXPixmap *background = m_scene->getSkin())
        ignored.append(background);
    m_guides->setIgnoredItems(ignored);
}

void ZelSceneControl::moveMSelectedItems(double dx, double dy)
{
    if (ZelTouch::keyboardModifiers() & Qt::ShiftModifier) {
        m_guides->hideAlignIndicators();
        const bool isLevel = std::abs(dx) > std::abs(dy);
        m_operate->moveShapes(getOperatingData(), isLevel ? dx : 0, isLevel ? 0 : dy);
        return;
    }
    GraphicsItemAlignMgr::AlignResult found;
    m_guides->checkAlign(m_pressRange.translated(dx, dy), &found, 0);
    m_operate->moveShapes(getOperatingData(), dx + found.xOffset, dy + found.yOffset);
    updateRange();
    m_guides->updateAlignIndicators(getSelectedRange());
}

/** The dragged corner is at the pointer already, and may go on a little way. */
void ZelSceneControl::checkScaleAlignPause(QPointF scenePoint)
{
    const int corner = m_shapeHandles->getHitCorner();
    const QRectF range = getSelectedRange();
    GraphicsItemAlignMgr::AlignResult found;
    m_guides->checkAlign(range, &found, fixedGuides(corner));
    if ((found.horizontalAlignment || found.verticalAlignment) && !range.isEmpty()) {
        const QPointF snap = cornerSnap(found, range.size(), corner);
        if (std::hypot(snap.x(), snap.y()) <= LongestSnap) {
            m_operate->scaleShapes(getOperatingData(), range, corner, scenePoint + snap, false);
            updateRange();
        }
    }
    m_guides->updateAlignIndicators(getSelectedRange());
}

// Turning

double ZelSceneControl::calculateAngle(QPointF from, QPointF to, const QRectF &rect)
{
    const QPointF start = from - rect.center();
    const QPointF end = to - rect.center();
    return qRadiansToDegrees(std::atan2(end.y(), end.x()) - std::atan2(start.y(), start.x()));
}

/** Between 0 and 360, both of which stay. */
double ZelSceneControl::getAvailableRotateAngle(double angle)
{
    if (angle >= 0 && angle <= 360)
        return angle;
    const double rest = std::fmod(angle, 360);
    return rest < 0 ? rest + 360 : rest;
}

bool ZelSceneControl::anglePause(double angle, double *snapped)
{
    const double nearest = 90 * std::round(angle / 90);
    if (std::abs(angle - nearest) >= AngleReach)
        return false;
    *snapped = nearest == 360 ? 0 : nearest;
    return true;
}

double ZelSceneControl::getRotateAngle(const QList<ZelXShape *> &items)
{
    return items.isEmpty() ? 0 : items.last()->getRotation();
}

void ZelSceneControl::rotateTo(QPointF scenePoint)
{
    // About the middle as it was: the frame of an uneven item wanders while it turns.
    m_rotationDelta = getAvailableRotateAngle(m_rotationDelta + calculateAngle(m_lastPoint, scenePoint, m_pressRange));
    m_lastPoint = scenePoint;
    m_shownRotation = getAvailableRotateAngle(m_rotationDelta + m_startRotation);
    double turn = m_rotationDelta;
    if (anglePause(m_shownRotation, &m_shownRotation))
        turn = m_shownRotation - m_startRotation;
    if (m_groupHandles)
        m_groupHandles->rotating(m_shownRotation);
    else
        m_operate->rotateShapes(getOperatingData(), turn);
    if (SelectionHandles *shown = handles()) {
        shown->setRotateAngle(m_shownRotation);
        shown->setRotateButtonPos(scenePoint);
    }
}
