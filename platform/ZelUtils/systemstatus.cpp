/*
 * Hands out the one SystemStatus, made on the first call.
 */
#include "ZelUtils/systemstatus.h"

SystemStatus *SystemStatus::instance()
{
    static SystemStatus status;
    return &status;
}
