#include "ZELServerProxy/zelloopback.h"

#include "ZELServerProxy/molefootpathrequest.h"
#include "ZELServerProxy/zelserverproxy.h"

void MoleFootpathRequest::Send(quint64, std::vector<IRequest::Footpath_s>, quint8, quint64, quint64, quint8) {}

int ZELServerProxy::RegCmdCB_Footpath(FootpathCallback, std::string)
{
    return 1;
}

int ZELServerProxy::UnRegCmdCB_Mole(std::string)
{
    return 1;
}

namespace ZelLoopback {

void join(const std::string &, const std::string &, quint64) {}
void inject(const MessageProcessor::FootpathUnit_s &) {}
void setDelay(int) {}
bool drain(int)
{
    return true;
}
void setLogging(bool) {}
std::vector<SentRequest> sent()
{
    return {};
}
void reset() {}
void setLocalUid(quint64) {}

} // namespace ZelLoopback
