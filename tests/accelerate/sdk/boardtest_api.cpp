/*
 * Answers each board test with the number a test has set.
 */
#include "recordedcalls.h"

namespace {
int theResult = 0;
}

void setBoardTestResult(int result)
{
    theResult = result;
}

extern "C" int APPAPI_GetBoardInfo(int *, int *, int)
{
    return theResult;
}
