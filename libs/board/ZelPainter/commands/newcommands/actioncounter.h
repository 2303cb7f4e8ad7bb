#pragma once

#include <QtGlobal>

/**
 * The running number that orders the commands of a class. All boards of the process draw from one counter, and every
 * received record raises it, so a new command always comes after everything seen so far. An action id packs the number
 * (48 bits) with the device code and the group id of its maker. Thread-safe.
 */
namespace Board {

/** An action id with the next number. */
quint64 newActionId(quint8 groupId, quint8 deviceCode);
/** An action id with the last number used or seen. */
quint64 currentActionId(quint8 groupId, quint8 deviceCode);
/** Takes note of the action id in a received record. */
void raiseActionCounter(quint64 actionId);

} // namespace Board
