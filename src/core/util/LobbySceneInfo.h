#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// How the lobby is lit; the scripts that build the lobby read it from its scene.
class LobbySceneInfo final : public Component {
public:
    enum class Fog { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

    Ref<SceneObject> light;
    Color LightColor;
    float intensity = 0;
    Vector3 LightRotation;
    /// The asset path of the sky's material.
    std::string SkyboxMaterial;
    Color SkyColor, EqutorColor, GroundColor;
    bool fog = false;
    Color FogColor;
    Fog FogMode = Fog::Linear;
    float fogStartDistance = 0, fogEndDistance = 0;
    float rotateSpeed = 0;

    FIELDS(LobbySceneInfo, light, LightColor, intensity, LightRotation, SkyboxMaterial, SkyColor, EqutorColor,
           GroundColor, fog, FogColor, FogMode, fogStartDistance, fogEndDistance, rotateSpeed)
};

}  // namespace Quillory
