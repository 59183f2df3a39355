/*
 * Replaces the global `new` and `delete` to count allocations separately for each thread; freeing
 * memory does not lower the count.
 */
#include "Allocations.h"

#include <cstdlib>
#include <new>

namespace {

thread_local size_t sAllocations = 0;

}  // namespace

size_t Allocations() {
    return sAllocations;
}

void* operator new(size_t size) {
    ++sAllocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
