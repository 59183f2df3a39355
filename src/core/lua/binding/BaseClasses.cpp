#include "core/lua/binding/BaseClasses.h"

#include <cxxabi.h>

namespace Quillory {

// Reads the compiler's type information for `dynamic_cast`, whose layout is specified by the platform's C++ ABI.
std::vector<ClassPart> BaseClasses(const std::type_info& type) {
    std::vector<ClassPart> parts{{&type, 0, 0}};
    for (size_t i = 0; i < parts.size(); ++i) {
        const ClassPart part = parts[i];
        if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(part.type)) {
            parts.push_back({single->__base_type, part.offset, part.distance + 1});
        } else if (const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(part.type)) {
            const abi::__base_class_type_info* base = several->__base_info;
            for (unsigned left = several->__base_count; left > 0; --left, ++base) {
                if (!base->__is_public_p() || base->__is_virtual_p()) continue;
                parts.push_back({base->__base_type, part.offset + base->__offset(), part.distance + 1});
            }
        }
    }
    return parts;
}

}  // namespace Quillory
