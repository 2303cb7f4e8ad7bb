/*
 * Turns the plain callback of the channel into a signal of one process-wide object.
 */
#include "ZelCoreEngine/serverproxysignals.h"

ServerProxySignals *ServerProxySignals::instance()
{
    static ServerProxySignals signalsOfTheProcess;
    return &signalsOfTheProcess;
}

void OnMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    // A slot has to read the unit before it returns, as a queued one would run too late.
    emit ServerProxySignals::instance()->responseMoleFootpath(unit);
}
