#pragma once

#include <cstdint>

/** How often the program has called malloc so far. */
std::int64_t allocations();
