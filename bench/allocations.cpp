#include "allocations.h"

#include <atomic>
#include <cstddef>

namespace {
std::atomic<std::int64_t> count{0};
}

// Takes the place of the C library's malloc in the whole program.
extern "C" void *__libc_malloc(std::size_t size);
extern "C" void *malloc(std::size_t size)
{
    count.fetch_add(1, std::memory_order_relaxed);
    return __libc_malloc(size);
}

std::int64_t allocations()
{
    return count.load(std::memory_order_relaxed);
}
