/*
 * Makes the one VividiPen on first use and has it deleted when the application object is
 * destroyed.
 */
#include "ZelTouchSupport/vividipen.h"

#include <QCoreApplication>

#include <utility>

namespace {
VividiPen *thePen = nullptr;
}

VividiPen::VividiPen() = default;

VividiPen *VividiPen::instance()
{
    if (!thePen) {
        thePen = new VividiPen;
        qAddPostRoutine([] { delete std::exchange(thePen, nullptr); });
    }
    return thePen;
}
