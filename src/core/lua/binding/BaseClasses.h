#pragma once

#include <cstddef>
#include <typeinfo>
#include <vector>

namespace Quillory {

/// An object's own class or one of its base classes.
struct BaseClass {
    const std::type_info* type;
    /// Offset in bytes from the start of the complete object.
    ptrdiff_t offset;
    /// Number of inheritance steps from the object's own class; 0 for that class itself.
    int distance;
};

/// Returns the class itself and its public, non-virtual base classes, nearest first.
std::vector<BaseClass> BaseClasses(const std::type_info& type);

}  // namespace Quillory
