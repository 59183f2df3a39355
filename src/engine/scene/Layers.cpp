#include "engine/scene/Layers.h"

#include "engine/base/Debug.h"

namespace Quillory {

namespace {

enum Kind : uint8_t { kNone = 0, kScenery = 1, kActor = 2, kLoose = 4, kAll = 7 };

struct Layer {
    std::string_view name;
    Kind kind = kNone;
    /// The kinds of layers that this layer collides with. Two layers collide if each includes the other's kind.
    uint8_t collidesWith = kNone;
};

// A layer's index in this list is also its bit in layer masks. Asset files contain such masks, so the order must not
// change.
constexpr Layer kLayers[32] = {
    {"Default", kScenery, kAll},
    {"TransparentFX"},
    {"Ignore Raycast", kScenery, kAll},
    {"Player_XRay_Friend", kActor, kScenery},
    {"Water"},
    {"UI"},
    {"PoolItem"},
    {"Player_Light"},
    {"Weapon"},
    {"Ground", kScenery, kAll},
    {"SceneCheck_Collider", kLoose, kScenery},
    {"Ground_NoFlare", kScenery, kAll},
    {"Decorate", kScenery, kAll},
    {"Car", kScenery, kAll},
    {"Scene_Item", kLoose, kScenery},
    {"SceneCheck_All", kLoose, kAll},
    {"SceneCheck_None"},
    {"Player_NoCollision", kActor, kScenery},
    {"SceneFallingArea"},
    {"Player_Collision", kActor, kAll},
    {"DeadPlayer", kLoose, kScenery},
    {"Nothing"},
    {"PackageUI"},
    {},
    {"Player_XRay", kActor, kScenery},
    {"Player_Light_outline_friend"},
    {"Player_Light_outline_enemy"},
    {"Player_Light_outline_enemy_massanimator"},
    {},
    {},
    {},
    {},
};

}  // namespace

int Layers::NameToLayer(std::string_view name) {
    const auto* found =
        std::find_if(std::begin(kLayers), std::end(kLayers), [&](const Layer& layer) { return layer.name == name; });
    return name.empty() || found == std::end(kLayers) ? -1 : static_cast<int>(found - kLayers);
}

std::string_view Layers::LayerToName(int layer) {
    return layer >= 0 && layer < 32 ? kLayers[layer].name : std::string_view();
}

uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (const std::string_view name : names) {
        const int layer = NameToLayer(name);
        if (layer < 0) Debug::LogError("No layer {0}", name);
        else mask |= 1u << layer;
    }
    return mask;
}

uint32_t Layers::Scenery() {
    uint32_t mask = 0;
    for (int layer = 0; layer < 32; ++layer) mask |= uint32_t{kLayers[layer].kind == kScenery} << layer;
    return mask;
}

bool Layers::Collide(int a, int b) {
    return (kLayers[a].collidesWith & kLayers[b].kind) && (kLayers[b].collidesWith & kLayers[a].kind);
}

}  // namespace Quillory
