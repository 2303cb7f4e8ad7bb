#pragma once

#include <ctime>

/** Processor time of the calling thread, in seconds. */
inline double guiSeconds()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
