#pragma once

#include <QHash>
#include <QObject>
#include <QPointer>

class ZelGraphicsView;
class ZelXShape;

/**
 * Counts the freehand strokes and the picture pixels of a board and reports its load now and then. Made by the scene,
 * which tells it of every item that comes or goes.
 */
class PerformanceStatistics : public QObject
{
    Q_OBJECT

public:
    PerformanceStatistics(ZelGraphicsView *view, QObject *parent);

    void countStroke(ZelXShape *shape, bool add);
    void countPixmapPixels(ZelXShape *shape, bool add);
    /** The reason is the number of points of the stroke that has just ended, 0 for a new picture. */
    void trackItemCount(int reason);

private:
    QPointer<ZelGraphicsView> m_view;
    qint64 m_strokes = 0;
    /** Items that a paste announces end their drawing before they are on the board. */
    int m_lastItemCount = 0;
    /** Of each picture on the board. */
    QHash<const ZelXShape *, qint64> m_pixels;
};
