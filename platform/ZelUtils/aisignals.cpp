/*
 * Makes the one shared emitter at the first call and returns that same object afterwards.
 */
#include "ZelUtils/aisignals.h"

AISignals *AISignals::instance()
{
    static AISignals signalsOfAll;
    return &signalsOfAll;
}
