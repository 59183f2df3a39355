#pragma once

#include <string>
#include <string_view>

namespace Quillory {

/// Component names with and without their ending. Nothing in the game uses it.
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
