#pragma once

#include "engine/content/EnumNames.h"

namespace Quillory {

enum class LightType { Directional, Point, Spot };
ENUM_NAMES(LightType, "directional", "point", "spot")

/// Directional lights and spotlights shine along the forward direction of their object, point lights in all directions.
class Light final : public Component {
public:
    LightType type = LightType::Directional;
    /// Colour of the light, in linear colour space.
    Color color = Color::White();
    float intensity = 1;
    /// How far a point light or spotlight reaches, in metres.
    float range = 10;
    /// Full angle of a spotlight's cone, in degrees.
    float spotAngle = 30;
    bool shadows = true;
    float shadowStrength = 1;

    FIELDS(Light, type, color, intensity, range, spotAngle, shadows, shadowStrength)

    /// Returns all enabled lights.
    static std::span<Light* const> All();
    /// Returns the brightest directional light; null if there is none.
    static Light* Sun();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Quillory
