#pragma once

#include <cstdint>
#include <string_view>

namespace Quillory {

/// The 32 layers of scene objects. Layer 31 must stay unused: unknown names have the index -1, and the mask for -1
/// selects layer 31. This way, an unknown name matches nothing.
class Layers {
public:
    /// Returns -1 for an unknown name.
    static int NameToLayer(std::string_view name);
    /// Returns an empty string for a layer without a name.
    static std::string_view LayerToName(int layer);
    /// Returns the mask of the named layers. Unknown names are ignored and logged.
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    /// Returns the mask of all layers used for the ground and for fixed objects.
    static uint32_t Scenery();
    /// Returns whether bodies on these layers collide.
    static bool Collide(int a, int b);
};

}  // namespace Quillory
