#include "commands/newcommands/actioncounter.h"

#include <QMutex>
#include <QMutexLocker>

namespace Board {

namespace {

const quint64 sequenceMask = 0xFFFFFFFFFFFF;
/** Nobody counts this far. Going on from such a number would soon start again from 0, with keys that are taken. */
const quint64 damagedSequence = quint64(1) << 47;

QMutex actionCounterMutex;
quint64 actionCounter = 0;

quint64 pack(quint64 sequence, quint8 groupId, quint8 deviceCode)
{
    return (sequence & sequenceMask) | quint64(groupId) << 56 | quint64(deviceCode) << 48;
}

} // namespace

quint64 newActionId(quint8 groupId, quint8 deviceCode)
{
    QMutexLocker locker(&actionCounterMutex);
    return pack(++actionCounter, groupId, deviceCode);
}

quint64 currentActionId(quint8 groupId, quint8 deviceCode)
{
    QMutexLocker locker(&actionCounterMutex);
    return pack(actionCounter, groupId, deviceCode);
}

void raiseActionCounter(quint64 actionId)
{
    const quint64 sequence = actionId & sequenceMask;
    if (sequence >= damagedSequence)
        return;
    QMutexLocker locker(&actionCounterMutex);
    actionCounter = qMax(actionCounter, sequence);
}

} // namespace Board
