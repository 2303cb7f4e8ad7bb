#pragma once

#include <QElapsedTimer>
#include <QImage>
#include <QPointer>
#include <QRegion>
#include <QSet>
#include <QTransform>

#include <vector>

class QGraphicsItem;
class QPainter;
class ZelGraphicsView;
class ZelXShapeObj;

/**
 * Shows a board whose items take too long for one paint: they come into a picture, some at a time between the turns of
 * the event loop. Until a place is ready, the window shows what was there before, and over it what somebody draws.
 * Owned by the view, GUI thread only.
 */
class SteppedPainting
{
public:
    explicit SteppedPainting(ZelGraphicsView &view);
    ~SteppedPainting();

    void start();
    /** It ends when the board is quick again, or is shown in another way than at the start. */
    bool isUnderWay();
    /** For a paint event of the view, which has to show this place. */
    void paint(QPainter &painter, const QRegion &region);

private:
    /** A place, and which of its items are in the picture already. */
    struct Job
    {
        QRegion region;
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

    void stop();
    void queue();
    static void planTurn();
    void step();
    void paintFor(qint64 time);
    void takeChanged();
    QVector<QGraphicsItem *> itemsNear(const QRectF &place) const;
    bool paintItems(Job &job, qint64 time);
    void paintItem(QPainter &painter, QGraphicsItem *item, const QRect &place) const;
    void finish(const Job &job);
    void reveal(const QRegion &region);
    void noteDrawings(const QRegion &changed);
    bool isUnderPen(const QGraphicsItem *item) const;
    void paintDrawings(QPainter &painter, const QRegion &region);

    ZelGraphicsView &m_view;
    QTransform m_transform;
    /** As the items are painted, and as each place looked when it was last ready. */
    QImage m_growing;
    QImage m_ready;
    /** Invalid once all of the board has been ready: until then the window shows how it grows. */
    QElapsedTimer m_sinceRevealed;
    /** The last one first. Their places don't overlap. */
    std::vector<Job> m_jobs;
    QRegion m_changed;
    std::vector<Drawing> m_drawings;
    /** Ready, but not in the window yet. */
    QRegion m_hidden;
    bool m_isQuick = false;
    /** Once is enough: the scene may need longer than this class, because Qt keeps pixmaps of long strokes. */
    bool m_hasTriedToEnd = false;
    bool m_isRevealing = false;
};
