#pragma once

#include <QMutex>

#include <set>
#include <string>

namespace MessageProcessor {
struct FootpathUnit_s;
} // namespace MessageProcessor

/** The channel may deliver a path's history in several units. Only the first one begins it. Any thread may ask. */
class HistoryParts
{
public:
    /** Ask once for each unit. */
    bool isBeginning(const MessageProcessor::FootpathUnit_s &unit);
    void forgetAll();

private:
    QMutex m_lock;
    /** The paths of which more is to come. */
    std::set<std::string> m_unfinished;
};
