/*
 * Connects the interface functions to the one LoopbackChannel, which is made on first use.
 * Sending, registering and asking for histories only queue work there, and the callbacks come
 * later on the channel's thread. The channel is also plugged in as the source of histories for
 * PathHistory.
 */
#include "ZELServerProxy/zelloopback.h"

#include "ZELServerProxy/loopbackchannel.h"
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZELServerProxy/zelserverproxy.h"
#include "zel_guard/pathhistory.h"

// Runs while the program loads. Only a later call of the request reaches the channel, so loading
// starts no thread.
static void offerHistories()
{
    PathHistory::request = [](PathHistory::Callback callback, const std::string &path) {
        LoopbackChannel::instance()->giveHistory(path, std::move(callback));
    };
}
Q_CONSTRUCTOR_FUNCTION(offerHistories)

void MoleFootpathRequest::Send(quint64 classroomId, std::vector<IRequest::Footpath_s> records, quint8 sendBack,
                               quint64 courseId, quint64 schoolId, quint8 groupId)
{
    // The braces fill SentRequest by position, so its fields must keep this order; the ids share
    // one type and would swap unnoticed.
    LoopbackChannel::instance()->send({classroomId, std::move(records), sendBack, courseId, schoolId, groupId});
}

int ZELServerProxy::RegCmdCB_Footpath(FootpathCallback callback, std::string path)
{
    // An empty callback would throw when the channel's thread calls it, so it is refused here.
    if (!callback || path.empty())
        return 0;
    LoopbackChannel::instance()->registerPath(path, std::move(callback));
    return 1;
}

void ZELServerProxy::RequestFootpathHistory(FootpathCallback callback, std::string path, quint8 groupId)
{
    LoopbackChannel::instance()->giveHistory(path, groupId, std::move(callback));
}

int ZELServerProxy::UnRegCmdCB_Mole(std::string path)
{
    return LoopbackChannel::instance()->unregisterPath(path) ? 1 : 0;
}

namespace ZelLoopback {

void join(const std::string &path, const std::string &other, quint64 otherUid)
{
    LoopbackChannel::instance()->join(path, other, otherUid);
}

void inject(const MessageProcessor::FootpathUnit_s &unit)
{
    // The channel takes its own copy, so the caller may reuse the unit at once.
    LoopbackChannel::instance()->inject(unit);
}

void setDelay(int msec)
{
    LoopbackChannel::instance()->setDelay(msec);
}

void setUnkind(bool on)
{
    LoopbackChannel::instance()->setUnkind(on);
}

bool isUnkind()
{
    return LoopbackChannel::instance()->isUnkind();
}

void callLater(std::function<void()> function)
{
    LoopbackChannel::instance()->callLater(std::move(function));
}

bool drain(int timeoutMsec)
{
    return LoopbackChannel::instance()->drain(timeoutMsec);
}

void setLogging(bool on)
{
    LoopbackChannel::instance()->setLogging(on);
}

std::vector<SentRequest> sent()
{
    return LoopbackChannel::instance()->sent();
}

void reset()
{
    LoopbackChannel::instance()->reset();
}

void setLocalUid(quint64 uid)
{
    LoopbackChannel::instance()->setLocalUid(uid);
}

} // namespace ZelLoopback
