#include "core/lua/binding/BaseClasses.h"

#include <cxxabi.h>

namespace Quillory {

// Reads the compiler's type information for `dynamic_cast`, whose layout is specified by the platform's C++ ABI.
std::vector<BaseClass> BaseClasses(const std::type_info& type) {
    std::vector<BaseClass> selfAndBaseClasses{{.type = &type, .offset = 0, .distance = 0}};
    // The loop also visits the classes that it appends, so it finds the bases of the bases, too.
    for (size_t i = 0; i < selfAndBaseClasses.size(); ++i) {
        const BaseClass current = selfAndBaseClasses[i];
        // If a class has a single base, which is public, non-virtual and at offset 0, its type information is an
        // `__si_class_type_info`. With any other bases, it is a `__vmi_class_type_info`. Without a base, it is neither.
        if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(current.type)) {
            selfAndBaseClasses.push_back({single->__base_type, current.offset, current.distance + 1});
        } else if (const auto* multiple = dynamic_cast<const abi::__vmi_class_type_info*>(current.type)) {
            const abi::__base_class_type_info* base = multiple->__base_info;
            for (unsigned left = multiple->__base_count; left > 0; --left, ++base) {
                if (!base->__is_public_p() || base->__is_virtual_p()) continue;
                selfAndBaseClasses.push_back(
                    {base->__base_type, current.offset + base->__offset(), current.distance + 1});
            }
        }
    }
    return selfAndBaseClasses;
}

}  // namespace Quillory
