#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// The 32 named layers of scene objects.
class Layers {
public:
    /// -1 for an unknown name.
    static int NameToLayer(std::string_view name);
    /// Empty for a layer without a name.
    static std::string_view LayerToName(int layer);
    /// The layers of these names; unknown ones are logged and left out.
    static uint32_t Mask(std::initializer_list<std::string_view> names);
};

}  // namespace Quillory
