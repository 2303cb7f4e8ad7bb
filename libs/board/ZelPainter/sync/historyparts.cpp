/*
 * Tells the first unit of a path's history from later ones by a locked set of paths whose last
 * unit is still awaited.
 */
#include "sync/historyparts.h"

#include "ZELServerProxy/footpath.h"

#include <QMutexLocker>

bool HistoryParts::isBeginning(const MessageProcessor::FootpathUnit_s &unit)
{
    if (unit.history == 0)
        return false;
    const QMutexLocker locker(&m_lock);
    const bool isBeginning = m_unfinished.insert(unit.footpath.path).second;
    // A history of a single unit is inserted and erased at once, yet still reports a beginning.
    if (unit.copyFinished != 0)
        m_unfinished.erase(unit.footpath.path);
    return isBeginning;
}

void HistoryParts::forgetAll()
{
    const QMutexLocker locker(&m_lock);
    m_unfinished.clear();
}
