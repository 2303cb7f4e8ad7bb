#include "ZelTouchSupport/zeltouch.h"

#include <QApplication>

#include <utility>

namespace {
ZelTouch *theTouch = nullptr;
int theDeviceType = ZelTouch::Mouse;
int theMaxTouchCount = 0;
bool theThinTouch = false;
bool thePainterAccelerate = false;
} // namespace

ZelTouch::ZelTouch() = default;

ZelTouch *ZelTouch::instance()
{
    if (!theTouch) {
        theTouch = new ZelTouch;
        qAddPostRoutine([] { delete std::exchange(theTouch, nullptr); });
    }
    return theTouch;
}

int ZelTouch::deviceType()
{
    return theDeviceType;
}
bool ZelTouch::isThinTouch()
{
    return theThinTouch;
}
int ZelTouch::getLastMaxTouchCount()
{
    return theMaxTouchCount;
}
bool ZelTouch::hasPainterAccelerate()
{
    return thePainterAccelerate;
}
Qt::KeyboardModifiers ZelTouch::keyboardModifiers()
{
    return QGuiApplication::keyboardModifiers();
}
void ZelTouch::setDeviceType(int type)
{
    theDeviceType = type;
}
void ZelTouch::setIsThinTouch(bool on)
{
    theThinTouch = on;
}
void ZelTouch::setLastMaxTouchCount(int count)
{
    theMaxTouchCount = count;
}
void ZelTouch::setHasPainterAccelerate(bool on)
{
    thePainterAccelerate = on;
}
