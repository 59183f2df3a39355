/*
 * Translates between layer names and numbers, and combines named layers into a bit mask. The
 * position of a name in one fixed table is its layer number, so both directions of the lookup and
 * the mask agree.
 */
#include "engine/physics/Layers.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

// The order matters, because a name's index is its layer. The slots after the listed names stay
// empty.
constexpr std::string_view kNames[32] = {
    "Default",
    "UI",
    "Ground",
    "Ground_NoFlare",
    "Decorate",
    "PoolItem",
    "Scene_Item",
    "Player_NoCollision",
    "Player_Collision",
    "Player_XRay",
    "Player_XRay_Friend",
    "Player_Light",
    "Player_Light_outline_friend",
    "Player_Light_outline_enemy",
    "SceneCheck_Collider",
    "SceneFallingArea",
};

}  // namespace

int Layers::NameToLayer(std::string_view name) {
    const auto* found = std::find(std::begin(kNames), std::end(kNames), name);
    // An empty name would otherwise match the first unnamed slot.
    return name.empty() || found == std::end(kNames) ? -1 : static_cast<int>(found - kNames);
}

std::string_view Layers::LayerToName(int layer) {
    return layer >= 0 && layer < 32 ? kNames[layer] : std::string_view();
}

uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (const std::string_view name : names) {
        const int layer = NameToLayer(name);
        // For example, "Default" and "Ground" are layers 0 and 2, which gives the mask 1 | 4 = 5.
        if (layer < 0) Debug::LogError("No layer {0}", name);
        else mask |= 1u << layer;
    }
    return mask;
}

}  // namespace Quillory
