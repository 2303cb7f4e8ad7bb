/*
 * Times the painting of a window and decides when its items must stay out. A board's background
 * calls start, which sets place, budget and stopwatch; the isOver checks compare the two and note
 * a cut, which stop reports. The time must be read before stop, which invalidates the stopwatch.
 * The state is shared by the whole program, so what one board spends in a turn of the event loop
 * shortens what the next one gets.
 */
#include "view/windowpainting.h"

#include <QBackingStore>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QImage>
#include <QPaintEngine>
#include <QPainter>
#include <QTimer>
#include <QWidget>

#include <algorithm>
#include <utility>

namespace {

const QPaintDevice *picture = nullptr;

// In milliseconds
qint64 timeOfATurn = 180;
qint64 spentInTurn = 0;

/** Valid while a window is painted. */
QElapsedTimer stopwatch;
qint64 timeForPlace = 0;
QRectF paintedPlace;
bool isCut = false;
int firstMissingRow = 0;

} // namespace

bool WindowPainting::isFor(const QPainter &painter, const QWidget *widget)
{
    const QPaintDevice *device = painter.paintEngine()->paintDevice();
    const QBackingStore *window = widget ? widget->backingStore() : nullptr;
    return device == picture || (window && const_cast<QBackingStore *>(window)->paintDevice() == device);
}

void WindowPainting::setPicture(const QPaintDevice *device)
{
    picture = device;
}

const QImage *WindowPainting::pictureOf(const QWidget &widget)
{
    const QBackingStore *window = widget.backingStore();
    const QPaintDevice *device = window ? const_cast<QBackingStore *>(window)->paintDevice() : nullptr;
    return device && device->devType() == QInternal::Image ? static_cast<const QImage *>(device) : nullptr;
}

void WindowPainting::start(const QRectF &place, qint64 time)
{
    paintedPlace = place;
    timeForPlace = time;
    firstMissingRow = 0;
    stopwatch.start();
}

qint64 WindowPainting::getTime()
{
    return stopwatch.isValid() ? stopwatch.elapsed() : -1;
}

bool WindowPainting::stop()
{
    if (stopwatch.isValid()) {
        const qint64 time = stopwatch.elapsed();
        // The first paint that takes measurable time arms the reset; later ones in the turn find a
        // sum above 0 and just add to it.
        if (spentInTurn == 0 && time > 0)
            QTimer::singleShot(1, qApp, [] { spentInTurn = 0; }); // 0 would be a posted event, in the same turn
        spentInTurn += time;
        stopwatch.invalidate();
    }
    // Reading the cut also clears it, so the next paint starts without one.
    return !std::exchange(isCut, false);
}

bool WindowPainting::isOver()
{
    if (!stopwatch.isValid() || stopwatch.elapsed() < timeForPlace)
        return false;
    isCut = true;
    return true;
}

bool WindowPainting::isOverFor(const QRectF &rect)
{
    // isOver comes last because it notes a cut: an item beside the place must not make a complete
    // paint look unfinished.
    return stopwatch.isValid() && rect.intersects(paintedPlace) && isOver();
}

bool WindowPainting::isOverAt(int row)
{
    if (!isOver())
        return false;
    firstMissingRow = row;
    return true;
}

int WindowPainting::getFirstMissingRow()
{
    return firstMissingRow;
}

qint64 WindowPainting::getTimeLeft()
{
    return timeOfATurn - spentInTurn;
}

qint64 WindowPainting::getTimeForPaint()
{
    // With 180 ms a turn the floor is 20: after 170 spent, 10 are left and the paint still gets
    // 20.
    return std::max(getTimeLeft(), timeOfATurn / 9);
}

qint64 WindowPainting::getTimeOfATurn()
{
    return timeOfATurn;
}

void WindowPainting::setTimeOfATurn(qint64 time)
{
    timeOfATurn = time;
}
