#include "ZelTouchSupport/zelgesture.h"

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
        qAddPostRoutine([] { delete std::exchange(theGesture, nullptr); });
    }
    return theGesture;
}

void ZelGesture::grab(QWidget *, int, QWidget *) {}

void ZelGesture::ungrab(QWidget *, int) {}

Qt::GestureType ZelGesture::type(int number)
{
    return Qt::GestureType(0x40000000 | number);
}
