#pragma once

#include <cstddef>

/// How often this thread has taken memory so far.
size_t Allocations();
