#pragma once

#include "engine/render/materials/Material.h"

namespace Quillory {

/// The fog, ambient light and sky of a scene.
struct RenderSettings {
    static RenderSettings& Current();

    bool fog = false;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    /// Distance from the camera at which the fog starts, in metres.
    float fogStart = 0;
    /// How quickly the fog hides objects. If an object is `d` metres beyond `fogStart`, the fraction of its own colour
    /// that remains visible is `exp(-fogDensity * d)`.
    float fogDensity = 0.01f;
    /// Ambient light from above, in linear colour space.
    Color ambientSky{0.42f, 0.5f, 0.86f, 1};
    /// Ambient light from below, in linear colour space.
    Color ambientGround{0.58f, 0.46f, 0.52f, 1};
    /// Material of the sky; null for the engine's own blue sky.
    AssetRef<Material> skybox;

    FIELDS(RenderSettings, fog, fogColor, fogStart, fogDensity, ambientSky, ambientGround, skybox)
};

/// Sets the fog, ambient light and sky of a scene. If several of these components are enabled, the one that was enabled
/// last applies; if none is enabled, the defaults of `RenderSettings` apply.
class SceneLighting : public Component, public RenderSettings {
public:
    FIELDS_AND_BASE(SceneLighting, RenderSettings)

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
