#pragma once

#include "zelpainterglobal.h"

#include <QRectF>

class QImage;
class QPaintDevice;
class QPainter;
class QWidget;

/**
 * How windows paint their boards: never for long before the event loop comes round again. What takes its time asks
 * whether the time is over, and stays out then; SteppedPainting brings it later. Whoever grabs a board gets all of it.
 * GUI thread only.
 */
class ZELPAINTER_EXPORT WindowPainting
{
public:
    /** Or for a picture that the window shows then. */
    static bool isFor(const QPainter &painter, const QWidget *widget);
    static void setPicture(const QPaintDevice *picture);
    /** All that the widget's window shows. Null where the platform keeps it elsewhere. */
    static const QImage *pictureOf(const QWidget &widget);

    /** For so many milliseconds, on this place of the scene. */
    static void start(const QRectF &place, qint64 time);
    /** How long a window has been painting. Negative when it doesn't: somebody grabs the board. */
    static qint64 getTime();
    /** False when something had to stay out. */
    static bool stop();
    static bool isOver();
    /** For what must not be asked to paint then: these are its bounds. */
    static QRectF nowhere() { return {-2e7, -2e7, 0, 0}; }
    /** Never beside the place. */
    static bool isOverFor(const QRectF &rect);
    /** For an item that paints its rows from the top, and is ready above this one. */
    static bool isOverAt(int row);
    /** Where the last item stopped, or 0. */
    static int getFirstMissingRow();

    /** What all boards of the program may still use in this turn of the event loop. */
    static qint64 getTimeLeft();
    /** Each paint gets some, or those that come late in the turn would lose what others have used. */
    static qint64 getTimeForPaint();
    static qint64 getTimeOfATurn();
    /** For tests, which let small boards take too long. */
    static void setTimeOfATurn(qint64 time);
};
