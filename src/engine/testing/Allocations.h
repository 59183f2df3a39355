#pragma once

#include <cstddef>

extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*));

namespace Quillory {

inline thread_local size_t sAllocationsSeen = 0;

/// How often the work asks for memory on this thread, as the address sanitizer sees it.
template <class Work>
size_t AllocationsOf(Work&& work) {
    [[maybe_unused]] static const int hooked = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++sAllocationsSeen; }, [](const volatile void*) {});
    const size_t before = sAllocationsSeen;
    work();
    return sAllocationsSeen - before;
}

}  // namespace Quillory
