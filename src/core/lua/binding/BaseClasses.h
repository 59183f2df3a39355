#pragma once

#include <cstddef>
#include <typeinfo>
#include <vector>

namespace Quillory {

/// A class that is part of another.
struct ClassPart {
    const std::type_info* type;
    /// In bytes, from the whole object to this part.
    ptrdiff_t shift;
    /// Steps of inheritance; 0 for the class itself.
    int distance;
};

/// The class itself and its public bases that are not virtual, the nearest first.
std::vector<ClassPart> BaseClasses(const std::type_info& type);

}  // namespace Quillory
