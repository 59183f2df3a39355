#pragma once

#include "engine/content/EnumNames.h"

namespace Quillory {

enum class LightType { Directional, Point, Spot };
ENUM_NAMES(LightType, "directional", "point", "spot")

/// Shines along its object's forward, or from its place.
class Light final : public Component {
public:
    LightType type = LightType::Directional;
    /// In linear light.
    Color color = Color::White();
    float intensity = 1;
    /// Metres, and the whole angle of a spot's cone.
    float range = 10;
    float spotAngle = 30;
    bool shadows = true;
    float shadowStrength = 1;

    FIELDS(Light, type, color, intensity, range, spotAngle, shadows, shadowStrength)

    /// Those that are switched on.
    static std::span<Light* const> All();
    /// The brightest directional one; none without any.
    static Light* Sun();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
