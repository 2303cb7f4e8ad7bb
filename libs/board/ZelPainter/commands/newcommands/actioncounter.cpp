#include "commands/newcommands/actioncounter.h"

#include <QMutex>
#include <QMutexLocker>

namespace Board {

namespace {

const quint64 sequenceMask = 0xFFFFFFFFFFFF;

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
    QMutexLocker locker(&actionCounterMutex);
    actionCounter = qMax(actionCounter, actionId & sequenceMask);
}

} // namespace Board
