#include "LinkEngine/moledatamanagerli.h"

#include <atomic>

static std::atomic_bool incrementSwitch{true};
static std::atomic_bool usingBlackBoardNew{false};

bool MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet()
{
    return incrementSwitch;
}

void MoleDataManagerLi::setMoleIncrementSwitchLocalThenNet(bool on)
{
    incrementSwitch = on;
}

bool MoleDataManagerLi::getUsingBlackBoardNew()
{
    return usingBlackBoardNew;
}

void MoleDataManagerLi::setUsingBlackBoardNew(bool on)
{
    usingBlackBoardNew = on;
}
