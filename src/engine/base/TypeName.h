#pragma once

#include <string>
#include <typeinfo>

namespace Quillory {

/// Returns the name of a class without its namespaces. Scripts, templates and managers find the class by this name.
const std::string& TypeName(const std::type_info& type);

template <class T>
const std::string& TypeName() {
    return TypeName(typeid(T));
}

}  // namespace Quillory
