#pragma once

#include "engine/render/materials/Material.h"

namespace Quillory {

/// The air and the light that come from nowhere.
struct RenderSettings {
    static RenderSettings& Current();

    bool fog = false;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    /// The fog begins so many metres from the camera; from there on `exp(-density * metres)` of a colour is left.
    float fogStart = 0;
    float fogDensity = 0.01f;
    /// From above and from below, in linear light.
    Color ambientSky{0.42f, 0.5f, 0.86f, 1};
    Color ambientGround{0.58f, 0.46f, 0.52f, 1};
    /// None for the engine's own blue sky.
    AssetRef<Material> skybox;

    FIELDS(RenderSettings, fog, fogColor, fogStart, fogDensity, ambientSky, ambientGround, skybox)
};

/// Gives a scene its settings. Of those that are switched on the last one holds; without any, the defaults do.
class SceneLighting : public Component, public RenderSettings {
public:
    FIELDS_AND_BASE(SceneLighting, RenderSettings)

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
