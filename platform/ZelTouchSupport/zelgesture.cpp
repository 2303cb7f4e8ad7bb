/*
 * Passes grabs on to the GestureFilter of the widget, which the first grab creates, and keeps the
 * one object that carries the gesture signals.
 */
#include "ZelTouchSupport/zelgesture.h"

#include "ZelTouchSupport/gesturefilter.h"
#include "ZelTouchSupport/zeltouch.h"

#include <QApplication>

#include <utility>

namespace {
ZelGesture *theGesture = nullptr;
}

ZelGesture::ZelGesture() = default;

ZelGesture *ZelGesture::instance()
{
    if (!theGesture) {
        theGesture = new ZelGesture;
        // The pointer is null before the destructor runs, so nobody gets a dying object from it.
        qAddPostRoutine([] { delete std::exchange(theGesture, nullptr); });
    }
    return theGesture;
}

void ZelGesture::grab(QWidget *widget, int type, QWidget *)
{
    ZelTouch::instance(); // from now on the devices matter
    GestureFilter *filter = GestureFilter::of(widget);
    if (!filter)
        filter = new GestureFilter(widget);
    filter->grab(type);
}

void ZelGesture::ungrab(QWidget *widget, int type)
{
    if (GestureFilter *filter = GestureFilter::of(widget))
        filter->ungrab(type);
}

Qt::GestureType ZelGesture::type(int number)
{
    // The high bit keeps the numbers apart from Qt's own types: Drawing is 4, which alone would be
    // Qt::PinchGesture, and becomes 0x40000004.
    return Qt::GestureType(0x40000000 | number);
}
