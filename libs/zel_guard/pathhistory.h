#pragma once

#include <functional>
#include <string>

namespace MessageProcessor {
struct FootpathUnit_s;
} // namespace MessageProcessor

/**
 * Channels tell what a path has to those who take it first. One that can tell it at any time sets this function when it
 * is loaded: it gives the callback all that is kept for the path as units of history, also when that is nothing. They
 * come on the channel's thread, at their place among those that are delivered.
 */
namespace PathHistory {

using Callback = std::function<void(MessageProcessor::FootpathUnit_s *)>;
/** Empty where no channel offers it. Changes only while no board is in class. */
extern std::function<void(Callback callback, std::string path)> request;

} // namespace PathHistory
