/*
 * Keeps a running count of strokes and the pixel count of each picture, and sends both with the
 * board's load at certain moments. The count functions must hear of each item's coming and going,
 * since trackItemCount() reads only their sums and never recounts the board.
 */
#include "statistics/performancestatistics.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zelutils.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpixmap.h"

#include <numeric>

namespace {

constexpr int ReportEvery = 500;
constexpr int VeryLongStroke = 6000;

} // namespace

PerformanceStatistics::PerformanceStatistics(ZelGraphicsView *view, QObject *parent)
    : QObject(parent)
    , m_view(view)
{}

void PerformanceStatistics::countStroke(ZelXShape *shape, bool add)
{
    if (shape && shape->getType() == ShapeStroke)
        m_strokes += add ? 1 : -1;
}

void PerformanceStatistics::countPixmapPixels(ZelXShape *shape, bool add)
{
    // Meanwhile a picture may get more pixels than it had when it was counted.
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    // Adding a picture twice replaces its entry, so its pixels count once. Removing an item that
    // has no entry does nothing.
    if (add && picture)
        m_pixels.insert(shape, qint64(picture->getSavedPixelCount(0)));
    else
        m_pixels.remove(shape);
}

void PerformanceStatistics::trackItemCount(int reason)
{
    const ZelGraphicsScene *scene = m_view ? m_view->getScene() : nullptr;
    if (!scene)
        return;
    const int count = scene->getShapeCountZelx();
    // At 500 items a report is due, but not again while the count stays at 500; after 501, a
    // return to 500 is due once more.
    const bool due = count > 0 && count % ReportEvery == 0 && count != m_lastItemCount;
    m_lastItemCount = count;
    // A stroke of 6001 points is reported at whatever item count, one of 6000 only when the count
    // is due.
    if (!due && reason <= VeryLongStroke)
        return;
    const qint64 pixels = std::accumulate(m_pixels.begin(), m_pixels.end(), qint64(0));
    const int visibleItems = scene->getShapesIn(m_view->getVisibleSceneRect()).size();
    ZelUtils::sendTrackBlackBoradItemEvent(reason, int(m_strokes), int(pixels), m_view->getValidScenePageNumber(),
                                           visibleItems);
}
