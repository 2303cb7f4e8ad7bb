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
#include <utility>

// In milliseconds
constexpr qint64 timeBetweenLooks = 250;
constexpr qint64 timeForDrawing = 20;
constexpr qint64 timeForDrawings = 50;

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
{}

SteppedPainting::~SteppedPainting()
{
    queued.removeOne(this);
}

void SteppedPainting::start()
{
    const QWidget *viewport = m_view.viewport();
    const double ratio = viewport->devicePixelRatioF();
    m_transform = m_view.viewportTransform();
    m_growing = QImage(viewport->size() * ratio, QImage::Format_ARGB32_Premultiplied);
    m_growing.setDevicePixelRatio(ratio);
    m_growing.fill(Qt::transparent);
    m_ready = m_growing;
    m_sinceRevealed.start();
    m_changed = viewport->rect();
    m_view.getScene()->itemRuns().visitAllOnce();
    queue();
}

bool SteppedPainting::isUnderWay()
{
    if (m_ready.isNull())
        return false;
    const QWidget *viewport = m_view.viewport();
    const bool isSameView =
        m_transform == m_view.viewportTransform() && m_ready.size() == viewport->size() * viewport->devicePixelRatioF();
    if (!isSameView) {
        stop();
        m_hasTriedToEnd = false;
    }
    return isSameView;
}

void SteppedPainting::stop()
{
    m_growing = m_ready = QImage();
    m_jobs.clear();
    m_drawings.clear();
    m_changed = m_hidden = QRegion();
    queued.removeOne(this);
    // Where an item had to stay out, Qt may have kept an empty picture of it.
    for (QGraphicsItem *item : m_view.scene()->items()) {
        if (item->cacheMode() != QGraphicsItem::NoCache)
            item->update();
    }
    m_view.viewport()->update();
}

void SteppedPainting::queue()
{
    if (!queued.contains(this))
        queued.append(this);
    planTurn();
}

void SteppedPainting::planTurn()
{
    static bool isPlanned = false;
    if (queued.isEmpty() || std::exchange(isPlanned, true))
        return;
    QTimer::singleShot(1, qApp, [] {
        isPlanned = false;
        if (!queued.isEmpty())
            queued.takeFirst()->step();
        planTurn();
    });
}

void SteppedPainting::step()
{
    paintFor(WindowPainting::getTimeOfATurn() / 9);
    if (m_sinceRevealed.isValid() && m_sinceRevealed.elapsed() >= timeBetweenLooks) {
        m_sinceRevealed.start();
        reveal(m_view.viewport()->rect());
    } else if (!m_hidden.isEmpty()) {
        reveal(m_hidden);
    }
    if (m_ready.isNull())
        return;
    if (!m_jobs.empty() || !m_changed.isEmpty())
        queue();
    else if (m_isQuick && !std::exchange(m_hasTriedToEnd, true))
        stop();
}

void SteppedPainting::paint(QPainter &painter, const QRegion &region)
{
    if (!m_isRevealing) {
        m_changed |= region;
        noteDrawings(region);
        m_view.getScene()->itemRuns().visitOnce(m_view.mapToScene(region.boundingRect()).boundingRect());
        if (WindowPainting::getTimeLeft() > 0)
            paintFor(WindowPainting::getTimeOfATurn() / 9);
        queue();
    }
    painter.drawImage(QPoint(), m_sinceRevealed.isValid() ? m_growing : m_ready);
    paintDrawings(painter, region);
    m_hidden -= region;
}

/** At least one item or a part of it. */
void SteppedPainting::paintFor(qint64 time)
{
    QElapsedTimer timer;
    timer.start();
    do {
        takeChanged();
        if (m_jobs.empty() || !paintItems(m_jobs.back(), time - timer.elapsed()))
            return;
        finish(m_jobs.back());
        m_jobs.pop_back();
    } while (timer.elapsed() < time);
}

/** Small places go first, so that a pen can be followed. Large ones wait, or a busy board would never be ready. */
void SteppedPainting::takeChanged()
{
    if (m_changed.isEmpty() || (!m_jobs.empty() && areaOf(m_changed) > areaOf(m_jobs.back().region) / 4))
        return;
    // To clip with hundreds of parts would take longer than painting what is between them.
    const int mostParts = 20;
    Job job;
    job.region = m_changed.rectCount() > mostParts ? m_changed.boundingRect() : m_changed;
    m_changed = QRegion();
    for (Job &other : m_jobs)
        other.region -= job.region;
    QPainter painter(&m_growing);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect &rect : qAsConst(job.region))
        painter.fillRect(rect, Qt::transparent);
    painter.end();
    m_jobs.push_back(std::move(job));
}

/** True when the place is ready. Items may come and go between the calls: that changes a place, which comes later. */
bool SteppedPainting::paintItems(Job &job, qint64 time)
{
    const int softEdge = 2;
    const QRect place = job.region.boundingRect().adjusted(-softEdge, -softEdge, softEdge, softEdge);
    const QVector<QGraphicsItem *> items = itemsNear(m_view.mapToScene(place).boundingRect());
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
            job.firstMissingRow =
                std::max(top, int(WindowPainting::getFirstMissingRow() / m_growing.devicePixelRatio()));
            break;
        }
        job.painted.insert(*item);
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
    return items.mid(0, int(above - items.begin())) + m_view.getScene()->itemRuns().itemsNear(place) +
           items.mid(int(above - items.begin()));
}

/** Its children, too, which lie above it. */
void SteppedPainting::paintItem(QPainter &painter, QGraphicsItem *item, const QRect &place) const
{
    const QTransform toWindow = item->deviceTransform(m_transform);
    const QRectF exposed = item->boundingRect() & toWindow.inverted().mapRect(QRectF(place));
    const bool isSeen = item->isVisible() && !exposed.isEmpty();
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
    QPainter painter(&m_ready);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setClipRegion(job.region);
    painter.drawImage(QPoint(), m_growing);
    m_hidden |= job.region;
    for (Drawing &drawing : m_drawings) {
        if (job.painted.contains(drawing.item))
            drawing.missing -= job.region;
    }
    if (m_jobs.size() == 1)
        m_sinceRevealed.invalidate();
    if (areaOf(job.region) > areaOf(m_view.viewport()->rect()) / 2)
        m_isQuick = job.time < WindowPainting::getTimeOfATurn() * 2 / 3;
}

void SteppedPainting::reveal(const QRegion &region)
{
    QWidget *viewport = m_view.viewport();
    // What has changed by now comes in a paint event of its own. Together with this one it would pass for ready.
    QEvent request(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(viewport->window(), &request);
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
        if (!drawing.isFinished || !isFinished)
            drawing.missing |= changed;
        drawing.isFinished = isFinished;
    }
}

bool SteppedPainting::isUnderPen(const QGraphicsItem *item) const
{
    return std::any_of(m_drawings.begin(), m_drawings.end(), [item](const Drawing &drawing) {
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
        drawing.isSlow |= timer.elapsed() > timeForDrawings;
        if (drawing.isSlow || !drawing.item->scene())
            continue;
        painter.setClipRegion(drawing.missing & region);
        WindowPainting::start(QRectF(), timeForDrawing);
        paintItem(painter, drawing.item, region.boundingRect());
        drawing.isSlow = !WindowPainting::stop();
    }
}
