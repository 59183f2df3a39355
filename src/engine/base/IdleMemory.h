#pragma once

#ifdef QUILLORY_SANITIZED
#include <malloc.h>
#include <sanitizer/asan_interface.h>
#endif

namespace Quillory {

// Pools call `ForbidAccess` when an object returns, and `AllowAccess` before they reuse or destroy it. In builds with
// sanitizers, any use of the object in between is an error. `object` must be the address that `new` returned.
#ifdef QUILLORY_SANITIZED
inline void ForbidAccess(void* object) {
    __asan_poison_memory_region(object, malloc_usable_size(object));
}
inline void AllowAccess(void* object) {
    __asan_unpoison_memory_region(object, malloc_usable_size(object));
}
#else
inline void ForbidAccess(void*) {}
inline void AllowAccess(void*) {}
#endif

}  // namespace Quillory
