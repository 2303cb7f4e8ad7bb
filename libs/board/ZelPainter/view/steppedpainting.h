#pragma once

#include <QElapsedTimer>
#include <QImage>
#include <QPointer>
#include <QRegion>
#include <QSet>
#include <QTimer>
#include <QTransform>

#include <vector>

class QGraphicsItem;
class QPainter;
class ZelGraphicsView;
class ZelXShapeObj;

/**
 * Shows a board whose items take too long for one paint: they come into a picture, some at a time between the turns of
 * the event loop. Until a place is ready, the window shows what was there before, also where the board has moved, and
 * over it what somebody draws. Owned by the view, GUI thread only.
 */
class SteppedPainting
{
public:
    explicit SteppedPainting(ZelGraphicsView &view);
    ~SteppedPainting();

    /** The window has just painted this place itself. It is kept in case that a later paint takes too long. */
    void keep(const QRegion &place, qint64 time);
    /** Whether the window would hardly be ready in time, if it painted this place itself. */
    bool isSlow(const QRegion &place) const;
    /** The window has just painted for so long, and is not ready. */
    void start(qint64 time);
    /** It ends when the board has been ready for a while. */
    bool isUnderWay() const { return !m_growing.isNull(); }
    /** For a paint event of the view, which has to show this place. */
    void paint(QPainter &painter, const QRegion &region);

private:
    /** In milliseconds. */
    static constexpr int shortestRest = 1000;

    /** A place, and which of its items are in the picture already. */
    struct Job
    {
        QRegion region;
        /** So many the window shows there already. It shows the growing picture once that has as many. */
        int shownItems = 0;
        QSet<const QGraphicsItem *> painted;
        /** Only its upper rows are there yet. */
        const QGraphicsItem *begun = nullptr;
        int firstMissingRow = 0;
        qint64 time = 0;
    };

    /** A drawing that the picture lacks in some places, where it is painted over it. */
    struct Drawing
    {
        QPointer<ZelXShapeObj> shape;
        QGraphicsItem *item;
        QRegion missing;
        bool isFinished = false;
        /** Nobody draws such by hand. It waits for the picture. */
        bool isSlow = false;
    };

    QImage emptyPicture() const;
    QRegion followView();
    void copyWindow(const QRegion &place);
    bool isLarge(const QRegion &region) const;
    bool isSlowPage() const;
    int newItems() const;
    int itemsInSight(const QTransform &view) const;
    void end();
    void queue();
    static void planTurn();
    void step();
    void paintNew();
    void paintFor(qint64 time);
    void addJob(const QRegion &region, int shownItems);
    void takeChanged();
    QVector<QGraphicsItem *> itemsNear(const QRectF &place) const;
    bool paintItems(Job &job, qint64 time);
    void paintItem(QPainter &painter, QGraphicsItem *item, const QRect &place) const;
    void finish(const Job &job);
    void showGrowth(Job &job);
    void show(const QRegion &region);
    void reveal(const QRegion &region);
    void noteDrawings(const QRegion &changed);
    bool isUnderPen(const QGraphicsItem *item) const;
    void paintDrawings(QPainter &painter, const QRegion &region);

    ZelGraphicsView &m_view;
    QTransform m_transform;
    /** As the window shows the board, and as the items are painted. Null while the board is quick. */
    QImage m_shown;
    QImage m_growing;
    /** How many items were in sight when the window last showed them all. */
    int m_shownItems = 0;
    /** How many the whole board had then. Only a change of that is worth another count. */
    int m_countedOf = 0;
    qint64 m_timeOfPage = 0;
    /** The growing picture has less than the window before. */
    qint64 m_leastTime = 0;
    QElapsedTimer m_sinceLook;
    QTimer m_restTimer;
    int m_rest = shortestRest;
    /** The last one first. Their places don't overlap. */
    std::vector<Job> m_jobs;
    QRegion m_changed;
    std::vector<Drawing> m_drawings;
    /** Ready, but not in the window yet. */
    QRegion m_hidden;
    bool m_isRevealing = false;
};
