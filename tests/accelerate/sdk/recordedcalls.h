#pragma once

#include <string>

/** The calls that the board has made into the panel's library, in words. Asking for them begins anew. */
std::string takeSdkCalls();
/** What the board test answers: 0 for a supported panel. */
void setBoardTestResult(int result);
