#pragma once

#include <cstddef>
#include <typeinfo>
#include <vector>

namespace Quillory {

/// A class that is part of another.
struct ClassPart {
    const std::type_info* type;
    /// Where the part lies in the whole object, in bytes from its start.
    ptrdiff_t shift;
    /// Steps of inheritance from the class to this part; 0 for the class itself.
    int distance;
};

/// The class itself and its public bases that are not virtual, the nearest first.
std::vector<ClassPart> BaseClasses(const std::type_info& type);

}  // namespace Quillory
