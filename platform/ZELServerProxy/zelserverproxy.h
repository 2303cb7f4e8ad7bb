#pragma once

#include "ZELServerProxy/footpath.h"

#include <functional>

namespace ZELServerProxy {

using FootpathCallback = std::function<void(MessageProcessor::FootpathUnit_s *)>;

/**
 * The callback runs on the channel's thread, once for each unit of the path however often the path is registered. The
 * first registration of a path gets everything kept for it. Returns 1 when registered, 0 when not.
 */
int RegCmdCB_Footpath(FootpathCallback callback, std::string path);

/**
 * Gives the callback all that a group has made on the path, as one unit of history, also when that is nothing. It comes
 * on the channel's thread, at its place among the units that are delivered.
 */
void RequestFootpathHistory(FootpathCallback callback, std::string path, quint8 groupId);

/** Ends one registration. Returns when no delivery for the path is running, so hold no lock that a callback takes. */
int UnRegCmdCB_Mole(std::string path);

} // namespace ZELServerProxy
