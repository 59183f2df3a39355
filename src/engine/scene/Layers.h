#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// The 32 layers of scene objects. Number 31 has no name, so that a mask made from an unknown name finds nothing.
class Layers {
public:
    /// -1 for an unknown name.
    static int NameToLayer(std::string_view name);
    /// Empty for a layer without a name.
    static std::string_view LayerToName(int layer);
    /// The layers of these names; unknown ones are logged and left out.
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    /// The layers of the ground and of what stands on it for good.
    static uint32_t Scenery();
    /// Whether a moving body of the one layer is stopped by the other.
    static bool Touch(int a, int b);
};

}  // namespace Quillory
