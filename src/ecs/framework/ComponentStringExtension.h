#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Adds the suffix "Component" to a class name, or removes it. Currently unused.
class ComponentStringExtension {
public:
    static constexpr std::string_view COMPONENT_SUFFIX = "Component";

    static std::string AddComponentSuffix(std::string_view name) {
        return std::string(name).append(name.ends_with(COMPONENT_SUFFIX) ? "" : COMPONENT_SUFFIX);
    }
    static std::string_view RemoveComponentSuffix(std::string_view name) {
        if (name.ends_with(COMPONENT_SUFFIX)) name.remove_suffix(COMPONENT_SUFFIX.size());
        return name;
    }
};

}  // namespace Quillory
