/*
 * Chooses the channel by the switch at each call; both objects are built on the first one.
 */
#include "xboard/xboardchannel.h"

#include "LinkEngine/moledatamanagerli.h"
#include "xboard/incrementchannel.h"
#include "xboard/wholechannel.h"

XBoardChannel *XBoardChannel::instance()
{
    static IncrementChannel increment;
    static WholeChannel whole;
    if (MoleDataManagerLi::getMoleIncrementSwitchLocalThenNet())
        return &increment;
    return &whole;
}
