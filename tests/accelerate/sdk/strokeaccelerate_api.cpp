/*
 * Plays a panel's library for the tests: each call adds one line of text, its name and arguments
 * with spaces between, and answers 0. The lines gather in one string, which the tests take and
 * thereby empty.
 */
#include "recordedcalls.h"

#include <sstream>
#include <utility>

namespace {

std::string theCalls;

template <typename... Values>
int record(const char *name, const Values &...values)
{
    std::stringstream call;
    call << name;
    ((call << ' ' << values), ...);
    theCalls += call.str() + '\n';
    return 0;
}

std::string words(const int *rect)
{
    // A null rectangle becomes no text, so a start without excluded areas ends in a space.
    std::stringstream text;
    if (rect)
        text << '[' << rect[0] << ' ' << rect[1] << ' ' << rect[2] << ' ' << rect[3] << ']';
    return text.str();
}

} // namespace

std::string takeSdkCalls()
{
    return std::exchange(theCalls, std::string());
}

extern "C" {

int strokeAccelerateInit()
{
    return record("init");
}

int strokeAccelerateEnable(int on)
{
    return record("enable", on);
}

int strokeAccelerateStart(int mode, int width, int colour, int x, int y, int a, int b, const int *board, int count,
                          const int *excluded)
{
    return record("start", mode, width, colour, x, y, a, b, words(board), count, words(excluded));
}

int strokeAccelerateRevert(int mode)
{
    return record("revert", mode);
}

int strokeAccelerateFree()
{
    return record("free");
}
}
