#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// The 32 layers of scene objects. Layer 31 must stay unused: an unknown name has the index -1, and the mask for -1
/// selects layer 31. That way, an unknown name matches nothing.
class Layers {
public:
    /// Returns -1 for an unknown name.
    static int NameToLayer(std::string_view name);
    /// Returns an empty text for a layer without a name.
    static std::string_view LayerToName(int layer);
    /// Returns the mask of the named layers. Unknown names are logged and ignored.
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    /// Returns the mask of all layers for the ground and the fixed objects on it.
    static uint32_t Scenery();
    /// Returns whether bodies on these layers collide.
    static bool Touch(int a, int b);
};

}  // namespace Quillory
