/*
 * Defines the one shared hook; calling it while empty throws std::bad_function_call.
 */
#include "zel_guard/pathhistory.h"

std::function<void(PathHistory::Callback, std::string)> PathHistory::request;
