// What is dragged snaps to the other items.

#include "ZelTouchSupport/zeltouch.h"
#include "graphicsitemalignmgr.h"
#include "multioperate/achoritemmanager.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxpixmap.h"

#include <cmath>

namespace {

/** Flat items follow a snap a long way in proportion; further than this from the pointer they don't. */
constexpr double LongestSnap = 16;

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
            return {x, x * size.height() / size.width()};
        return {falling * y * size.width() / size.height(), y};
    }
    if (found.verticalAlignment)
        return {y * size.width() / size.height(), y};
    return {x, falling * x * size.height() / size.width()};
}

} // namespace

void ZelSceneControl::setAlignInfo()
{
    QList<ZelXShape *> ignored = getOperatingData();
    if (ZelXPixmap *background = m_scene->getSkin())
        ignored.append(background);
    m_guides->setIgnoredItems(ignored);
    m_guides->setVisibleSceneRect(m_view->getVisibleSceneRect());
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
