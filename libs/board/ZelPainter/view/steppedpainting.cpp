/*
 * Paints the items of a board into an image over many turns of the event loop, while the window
 * shows an older image. keep() holds on to paints by the window itself; after start(), paint()
 * serves the paint events instead. A changed place waits in m_changed, becomes a job and is
 * painted into m_growing, the last job first. show() copies it to m_shown, and reveal() brings
 * that into the window. step() queues itself until no work is left, then a timer calls end(),
 * which drops m_growing. Images, jobs and regions all belong to m_transform, so followView() must
 * run first when the board has moved.
 */
#include "view/steppedpainting.h"

#include "scene/itemruns.h"
#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QCoreApplication>
#include <QEvent>
#include <QGraphicsItem>
#include <QPainter>
#include <QStyleOptionGraphicsItem>
#include <QTimer>
#include <QVector>

#include <algorithm>
#include <limits>
#include <utility>

// In milliseconds
constexpr qint64 timeBetweenLooks = 250;
// The limit for one drawing in paintDrawings(). One that takes longer is left to the jobs.
constexpr qint64 timeForDrawing = 20;
// The limit for all drawings in one paint. Those still to come after it count as slow, too.
constexpr qint64 timeForDrawings = 50;
constexpr qint64 quickPaint = 10;
constexpr int longestRest = 60000;

/** Fewer at once are painted quickly, unless they are large. */
constexpr int manyItems = 200;

/** One after the other, or the boards of a class would hold the program up together. */
static QVector<SteppedPainting *> queued;

static double areaOf(const QRegion &region)
{
    double area = 0;
    for (const QRect &rect : region)
        area += double(rect.width()) * rect.height();
    return area;
}

SteppedPainting::SteppedPainting(ZelGraphicsView &view)
    : m_view(view)
{
    m_restTimer.setSingleShot(true);
    // The timer is also the context of the connection, so end() can't be called once the timer is
    // gone together with this object.
    QObject::connect(&m_restTimer, &QTimer::timeout, &m_restTimer, [this] { end(); });
}

SteppedPainting::~SteppedPainting()
{
    // The queue holds plain pointers. queue() enters an object only once, so taking out one entry
    // is enough to keep planTurn() from calling a deleted one.
    queued.removeOne(this);
}

bool SteppedPainting::isLarge(const QRegion &region) const
{
    return areaOf(region) > areaOf(m_view.viewport()->rect()) / 2;
}

void SteppedPainting::keep(const QRegion &place, qint64 time)
{
    const QRegion window = m_view.viewport()->rect();
    // A paint of one part fits into the older image only after followView() has moved that. A
    // paint of the whole window replaces everything, so nothing has to be moved.
    const bool isWhole = m_shown.isNull() || (window - place).isEmpty();
    if (!isWhole)
        followView();
    if (isLarge(place))
        m_timeOfPage = time;
    const int allItems = m_view.getScene()->getShapeCountZelx();
    const bool isNumberNew = allItems != m_countedOf && m_view.viewportUpdateMode() != QGraphicsView::NoViewportUpdate;
    if (isLarge(place) || isNumberNew) {
        m_shownItems = itemsInSight(m_view.viewportTransform());
        m_countedOf = allItems;
    }
    // With 50 items painted in 4 ms no image is needed, with 200 items one is kept at any speed.
    // After a quick paint of a small place an existing image is still updated, or it would show an
    // old state there.
    const bool isQuick = time < quickPaint && allItems < manyItems;
    if (isQuick && (m_shown.isNull() || isLarge(place)))
        m_shown = QImage();
    else
        copyWindow(isWhole ? window : place);
}

bool SteppedPainting::isSlow(const QRegion &place) const
{
    if (!isLarge(place))
        return false;
    // If 300 items were shown and 550 are in sight now, 250 are new. That is more than manyItems,
    // so the place counts as slow even if the last page was quick.
    const bool canHaveMuchNew = m_shownItems == 0 || !m_shown.isNull();
    return isSlowPage() || (canHaveMuchNew && newItems() > manyItems);
}

bool SteppedPainting::isSlowPage() const
{
    return m_timeOfPage > WindowPainting::getTimeOfATurn() / 3;
}

int SteppedPainting::newItems() const
{
    return std::max(itemsInSight(m_view.viewportTransform()) - m_shownItems, 0);
}

int SteppedPainting::itemsInSight(const QTransform &view) const
{
    const QRectF window = m_view.viewport()->rect();
    return m_view.getScene()->itemRuns().countNear(view.inverted().mapRect(window));
}

void SteppedPainting::start(qint64 time)
{
    m_leastTime = 0;
    if (m_shown.isNull()) {
        copyWindow(m_view.viewport()->rect());
        // The window has already painted for so long. A job must have taken as much time before
        // showGrowth() may put its unfinished picture over this copy.
        m_leastTime = time;
    }
    m_growing = emptyPicture();
    m_sinceLook.start();
    m_view.getScene()->itemRuns().visitAllOnce();
}

QImage SteppedPainting::emptyPicture() const
{
    const double ratio = m_view.viewport()->devicePixelRatioF();
    // The size is in device pixels, while painters use window coordinates: 800 x 600 at a ratio of
    // 1.5 gives 1200 x 900 pixels.
    QImage picture(m_view.viewport()->size() * ratio, QImage::Format_ARGB32_Premultiplied);
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::transparent);
    return picture;
}

/** What the window shows moves with the board. */
QRegion SteppedPainting::followView()
{
    const QRect window = m_view.viewport()->rect();
    const QTransform transform = m_view.viewportTransform();
    const QSize size = window.size() * m_view.viewport()->devicePixelRatioF();
    if (m_transform == transform && m_shown.size() == size)
        return {};

    // Leads from the old window coordinates through the scene to the new ones. When the board
    // moves up by 30 in a window 600 high, m_shown ends at row 569, and the last 30 rows are bare.
    const QTransform way = m_transform.inverted() * transform;
    const auto moved = [&](const QImage &picture) {
        QImage result = emptyPicture();
        QPainter painter(&result);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setTransform(way);
        painter.drawImage(QPoint(), picture);
        return result;
    };
    const QRectF known(QPointF(), QSizeF(m_shown.size()) / m_shown.devicePixelRatio());
    const QRegion bare = QRegion(window) - way.mapRect(known).toAlignedRect();
    m_shown = moved(m_shown);
    // The count grows or shrinks with the move, so that newItems() doesn't take items for new that
    // only came into sight by it.
    m_shownItems += itemsInSight(transform) - itemsInSight(m_transform);
    m_transform = transform;
    m_rest = shortestRest;
    if (!isUnderWay())
        return bare;

    const QPoint shift(qRound(way.dx()), qRound(way.dy()));
    // Only a shift by whole pixels lets the painted items and the row of a begun item be used
    // again. After a zoom, or a shift by 10.5, all is painted anew.
    if (way == QTransform::fromTranslate(shift.x(), shift.y())) {
        m_growing = moved(m_growing);
        for (Job &job : m_jobs) {
            job.region = job.region.translated(shift) & window;
            job.firstMissingRow += shift.y();
        }
        m_changed = m_changed.translated(shift) & window;
        m_hidden = m_hidden.translated(shift) & window;
        for (Drawing &drawing : m_drawings)
            drawing.missing = (drawing.missing.translated(shift) & window) | bare;
    } else {
        m_growing = emptyPicture();
        m_jobs.clear();
        m_changed = window;
        for (Drawing &drawing : m_drawings)
            drawing.missing = window;
    }
    return bare;
}

/** What lies over the board is not in it: that is painted later. */
void SteppedPainting::copyWindow(const QRegion &place)
{
    const QWidget *viewport = m_view.viewport();
    if (m_shown.size() != viewport->size() * viewport->devicePixelRatioF())
        m_shown = emptyPicture();
    m_transform = m_view.viewportTransform();
    const QImage *window = WindowPainting::pictureOf(*viewport);
    if (!window)
        return;
    const double ratio = window->devicePixelRatio();
    // In pixels of the window's picture: at a ratio of 2, a viewport that begins 40 below the top
    // is read from row 80 on.
    const QRectF source(QPointF(viewport->mapTo(viewport->window(), QPoint())) * ratio,
                        QSizeF(viewport->size()) * ratio);
    QPainter painter(&m_shown);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setClipRegion(place);
    painter.drawImage(QRectF(viewport->rect()), *window, source);
}

/** Where that is too slow for a pen, it soon starts anew, and tries again ever later. */
void SteppedPainting::end()
{
    // Work that is left, or a drawing that is still listed, needs m_growing, so the timer only
    // runs once more.
    if (!m_jobs.empty() || !m_changed.isEmpty() || !m_hidden.isEmpty() || !m_drawings.empty()) {
        m_restTimer.start(m_rest);
        return;
    }
    m_growing = QImage();
    // The rests take 1, 2, 4, 8, 16, 32 and then 60 seconds. A move starts again with the
    // shortest, in followView().
    m_rest = std::min(2 * m_rest, longestRest);
}

void SteppedPainting::queue()
{
    if (!queued.contains(this))
        queued.append(this);
    planTurn();
}

// One timer serves all boards. The first in the queue gets its turn, and step() puts it at the end
// if it has more to do.
void SteppedPainting::planTurn()
{
    static bool isPlanned = false;
    if (queued.isEmpty() || std::exchange(isPlanned, true))
        return;
    QTimer::singleShot(1, qApp, [] {
        // Cleared first, because step() may queue the board again and so plan the next turn
        // itself. The call below then does nothing.
        isPlanned = false;
        if (!queued.isEmpty())
            queued.takeFirst()->step();
        planTurn();
    });
}

void SteppedPainting::step()
{
    paintFor(WindowPainting::getTimeOfATurn() / 9);
    if (m_sinceLook.elapsed() >= timeBetweenLooks) {
        m_sinceLook.start();
        for (Job &job : m_jobs)
            showGrowth(job);
    }
    if (!m_hidden.isEmpty())
        reveal(m_hidden);
    if (!m_jobs.empty() || !m_changed.isEmpty()) {
        queue();
    } else {
        m_shownItems = itemsInSight(m_transform);
        // A page that isn't slow ends as soon as the event loop gets to it. A slow one stays under
        // way for a while, so that the next change still finds its picture.
        m_restTimer.start(isSlowPage() ? m_rest : 0);
    }
}

void SteppedPainting::paint(QPainter &painter, const QRegion &region)
{
    const QRegion bare = followView();
    // A repaint from reveal() only shows what is ready. With any other paint event the region
    // counts as changed.
    if (!m_isRevealing) {
        // The bare place gets a job of its own right away, so it must not wait here as well.
        m_changed = (m_changed | region) - bare;
        noteDrawings(region);
        m_view.getScene()->itemRuns().visitOnce(m_view.mapToScene(region.boundingRect()).boundingRect());
        if (!bare.isEmpty())
            addJob(bare, 0);
        paintNew();
        queue();
    }
    painter.drawImage(QPoint(), m_shown);
    paintDrawings(painter, region);
    m_hidden -= region;
}

/** What comes into sight takes all the time that there is: nothing else could be shown there. */
void SteppedPainting::paintNew()
{
    const auto isNew = [](const Job &job) { return job.shownItems == 0; };
    const qint64 part = WindowPainting::getTimeOfATurn() / 9;
    while (WindowPainting::getTimeLeft() > part) {
        paintFor(part);
        if (std::none_of(m_jobs.begin(), m_jobs.end(), isNew))
            break;
    }
    // What is there of a new place goes on show, unless m_leastTime holds it back. showGrowth()
    // then sets shownItems to 1 at least, so that the place is no longer new.
    for (Job &job : m_jobs) {
        if (isNew(job))
            showGrowth(job);
    }
}

/** At least one item or a part of it. */
void SteppedPainting::paintFor(qint64 time)
{
    QElapsedTimer timer;
    timer.start();
    do {
        takeChanged();
        // A job that runs out of time stays the last one and keeps its state, so a later call goes
        // on where this one stopped.
        if (m_jobs.empty() || !paintItems(m_jobs.back(), time - timer.elapsed()))
            return;
        finish(m_jobs.back());
        m_jobs.pop_back();
    } while (timer.elapsed() < time);
}

/** Small places go first, so that a pen can be followed. Large ones wait, or a busy board would never be ready. */
void SteppedPainting::takeChanged()
{
    // While a job of 800 x 600 pixels is at work, a change of up to 120000 pixels goes before it.
    // A larger one waits until that job is done.
    if (m_changed.isEmpty() || (!m_jobs.empty() && areaOf(m_changed) > areaOf(m_jobs.back().region) / 4))
        return;
    // To clip with hundreds of parts would take longer than painting what is between them.
    const int mostParts = 20;
    const QRegion region = m_changed.rectCount() > mostParts ? m_changed.boundingRect() : m_changed;
    m_changed = QRegion();
    // No job reaches so many items, so a small place keeps its old look until finish() shows it as
    // a whole.
    int shownItems = std::numeric_limits<int>::max();
    if (isLarge(region)) {
        const QRectF place = m_view.mapToScene(region.boundingRect()).boundingRect();
        shownItems = std::max(itemsNear(place).size() - newItems(), 0);
        // The new job may take over places from these, so it must not show its growth any earlier
        // than they would.
        for (const Job &job : m_jobs)
            shownItems = std::max(shownItems, job.shownItems);
    }
    addJob(region, shownItems);
}

void SteppedPainting::addJob(const QRegion &region, int shownItems)
{
    // Without this an older job would paint its items a second time over those of the new one.
    for (Job &other : m_jobs)
        other.region -= region;
    QPainter painter(&m_growing);
    // This mode writes the transparent colour instead of blending it, which erases the place.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect &rect : region)
        painter.fillRect(rect, Qt::transparent);
    Job job;
    job.region = region;
    job.shownItems = shownItems;
    m_jobs.push_back(std::move(job));
}

/** True when the place is ready. Items may come and go between the calls: that changes a place, which comes later. */
bool SteppedPainting::paintItems(Job &job, qint64 time)
{
    // The soft edge of an item just outside can reach into the place, so such items are looked up,
    // too. The clip keeps the painting inside.
    const int softEdge = 2;
    const QRect place = job.region.boundingRect().adjusted(-softEdge, -softEdge, softEdge, softEdge);
    const QVector<QGraphicsItem *> items = itemsNear(m_view.mapToScene(place).boundingRect());
    // A drawing under the pen is left out, because paintDrawings() puts it over the picture.
    const auto isNext = [&](const QGraphicsItem *item) { return !job.painted.contains(item) && !isUnderPen(item); };
    auto item = std::find_if(items.begin(), items.end(), isNext);

    QPainter painter(&m_growing);
    painter.setRenderHints(m_view.renderHints());
    WindowPainting::setPicture(&m_growing);
    QElapsedTimer timer;
    timer.start();
    while (item != items.end()) {
        const int top = *item == job.begun ? std::max(job.firstMissingRow, place.top()) : place.top();
        const QRect rest(QPoint(place.left(), top), place.bottomRight());
        painter.setClipRegion(job.region & rest);
        WindowPainting::start(QRectF(), std::max<qint64>(time - timer.elapsed(), 1));
        paintItem(painter, *item, rest);
        if (!WindowPainting::stop()) {
            job.begun = *item;
            // The row comes in device pixels. Row 301 at a ratio of 2 becomes 150: rounded down,
            // so that no half row is left out.
            job.firstMissingRow =
                std::max(top, int(WindowPainting::getFirstMissingRow() / m_growing.devicePixelRatio()));
            break;
        }
        job.painted.insert(*item);
        // Goes on before it looks at the time, so that the last item makes the place ready in this
        // turn.
        item = std::find_if(item, items.end(), isNext);
        if (timer.elapsed() >= time)
            break;
    }
    WindowPainting::setPicture(nullptr);
    job.time += timer.elapsed();
    return item == items.end();
}

/** In the order in which the scene paints them. */
QVector<QGraphicsItem *> SteppedPainting::itemsNear(const QRectF &place) const
{
    QVector<QGraphicsItem *> items;
    for (QGraphicsItem *item : m_view.scene()->items()) {
        if (!item->parentItem() && !ItemRuns::isRun(item))
            items.append(item);
    }
    std::stable_sort(items.begin(), items.end(),
                     [](const QGraphicsItem *a, const QGraphicsItem *b) { return a->zValue() < b->zValue(); });
    const auto above =
        std::find_if(items.begin(), items.end(), [](const QGraphicsItem *item) { return item->zValue() >= 0; });
    // The items of the runs come between: with others at -1, 0 and 5 they lie above -1 and below
    // 0.
    return items.mid(0, int(above - items.begin())) + m_view.getScene()->itemRuns().itemsNear(place) +
           items.mid(int(above - items.begin()));
}

/** Its children, too, which lie above it. */
void SteppedPainting::paintItem(QPainter &painter, QGraphicsItem *item, const QRect &place) const
{
    const QTransform toWindow = item->deviceTransform(m_transform);
    const QRectF exposed = item->boundingRect() & toWindow.inverted().mapRect(QRectF(place));
    const bool isSeen = item->isVisible() && !exposed.isEmpty();
    // Children may reach beyond their parent, so they are still tried when only the parent is
    // outside the place. Those of an invisible item are invisible, too.
    if (!isSeen && (!item->isVisible() || item->flags() & QGraphicsItem::ItemContainsChildrenInShape))
        return;
    if (isSeen && !(item->flags() & QGraphicsItem::ItemHasNoContents)) {
        QStyleOptionGraphicsItem option;
        option.state = item->isEnabled() ? QStyle::State_Enabled : QStyle::State_None;
        option.exposedRect = exposed;
        option.rect = exposed.toAlignedRect();
        painter.save();
        painter.setWorldTransform(toWindow);
        painter.setOpacity(item->effectiveOpacity());
        item->paint(&painter, &option, m_view.viewport());
        painter.restore();
    }
    for (QGraphicsItem *child : item->childItems())
        paintItem(painter, child, place);
}

void SteppedPainting::finish(const Job &job)
{
    show(job.region);
    for (Drawing &drawing : m_drawings) {
        // The job has left out what is under the pen, so that is still missing.
        if (!isUnderPen(drawing.item))
            drawing.missing -= job.region;
    }
    m_leastTime = 0;
    if (isLarge(job.region)) {
        m_timeOfPage = job.time;
        m_shownItems = itemsInSight(m_transform);
    }
}

/** Never while the window has more of it. */
void SteppedPainting::showGrowth(Job &job)
{
    // Where the window shows 300 items, the growing picture has to wait until it has 300.
    if (job.painted.size() < job.shownItems || job.time < m_leastTime)
        return;
    show(job.region);
    job.shownItems = std::max(job.painted.size(), 1);
}

void SteppedPainting::show(const QRegion &region)
{
    QPainter painter(&m_shown);
    // Replaces instead of blending, so that deleted items vanish from m_shown, too.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setClipRegion(region);
    painter.drawImage(QPoint(), m_growing);
    m_hidden |= region;
}

void SteppedPainting::reveal(const QRegion &region)
{
    QWidget *viewport = m_view.viewport();
    // What has changed by now comes in a paint event of its own. Together with this one it would pass for ready.
    QEvent request(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(viewport->window(), &request);
    // Otherwise paint() would note the region as changed, and each reveal would cause the next
    // painting, without end.
    m_isRevealing = true;
    viewport->repaint(region);
    m_isRevealing = false;
}

/** Called for each change on show. Whoever draws would have to wait for all that lies below. */
void SteppedPainting::noteDrawings(const QRegion &changed)
{
    for (ZelXShape *shape : m_view.getScene()->itemRuns().topShapes()) {
        const auto isSame = [shape](const Drawing &drawing) { return drawing.shape == shape->getShapeObj(); };
        if (!shape->isDrawFinished() && std::none_of(m_drawings.begin(), m_drawings.end(), isSame))
            m_drawings.push_back({shape->getShapeObj(), dynamic_cast<QGraphicsItem *>(shape), {}});
    }
    for (Drawing &drawing : m_drawings) {
        const bool isFinished = !drawing.shape || drawing.shape->shape()->isDrawFinished();
        // The change in which a drawing turns out to be finished still counts, since no job has
        // painted it yet. Later ones don't: the jobs include it by then.
        if (!drawing.isFinished || !isFinished)
            drawing.missing |= changed;
        drawing.isFinished = isFinished;
    }
}

bool SteppedPainting::isUnderPen(const QGraphicsItem *item) const
{
    return std::any_of(m_drawings.begin(), m_drawings.end(), [item](const Drawing &drawing) {
        // The shape becomes null when it is deleted, the item doesn't. Without asking for the
        // shape, a new item at the same address could pass for the drawing.
        return !drawing.isFinished && !drawing.isSlow && drawing.shape && drawing.item == item;
    });
}

void SteppedPainting::paintDrawings(QPainter &painter, const QRegion &region)
{
    const auto isInPicture = [](const Drawing &drawing) {
        return !drawing.shape || (drawing.isFinished && drawing.missing.isEmpty());
    };
    m_drawings.erase(std::remove_if(m_drawings.begin(), m_drawings.end(), isInPicture), m_drawings.end());
    painter.setRenderHints(m_view.renderHints());
    QElapsedTimer timer;
    timer.start();
    for (Drawing &drawing : m_drawings) {
        // The mark is never taken back. From then on isUnderPen() is false, and the jobs paint the
        // drawing like any other item.
        drawing.isSlow |= timer.elapsed() > timeForDrawings;
        if (drawing.isSlow || !drawing.item->scene())
            continue;
        painter.setClipRegion(drawing.missing & region);
        WindowPainting::start(QRectF(), timeForDrawing);
        paintItem(painter, drawing.item, region.boundingRect());
        drawing.isSlow = !WindowPainting::stop();
    }
}
