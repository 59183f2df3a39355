#pragma once

#include <string>
#include <typeinfo>

namespace Quillory {

/// A class's name without its namespaces: the name by which scripts, templates and managers find it.
const std::string& TypeName(const std::type_info& type);

template <class T>
const std::string& TypeName() {
    return TypeName(typeid(T));
}

}  // namespace Quillory
