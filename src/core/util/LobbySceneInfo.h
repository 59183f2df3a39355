#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Lighting of the lobby. Scripts read it from the lobby's scene.
class LobbySceneInfo final : public Component {
public:
    enum class Fog { Linear = 1, Exponential = 2, ExponentialSquared = 3 };

    Ref<SceneObject> light;
    Color LightColor;
    float intensity = 0;
    Vector3 LightRotation;
    /// Asset path of the skybox material.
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
