#include "engine/drawing/SceneLights.h"

#include "engine/math/Frustum.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/RenderSettings.h"

namespace Quillory {

namespace {

/// The haze is a light fog for scenes that have none of their own.
constexpr Vector4 kHazeColor{0.7f, 0.84f, 0.98f, 1};
/// The haze starts at a distance of 14 m. At 125 m, it covers half of an object's colour.
constexpr Vector4 kHazeRange{14, 0.0062f, 0, 0};

Vector4 Widened(const Vector3& v, float w = 0) {
    return {v.x, v.y, v.z, w};
}

Vector4 AsVector(const Color& color) {
    return {color.r, color.g, color.b, color.a};
}

/// Converts a screen colour to linear light, like `ToLinear` in `Lighting.glsl`.
Color ToLinear(const Color& color) {
    return color * color;
}

/// Returns the nearest point lights and spotlights, of those whose light reaches the camera's field of view. If there
/// are fewer, the rest is null.
std::array<const Light*, PassValues::kLamps> NearestLamps(const PassValues& values) {
    const Frustum frustum(values.viewProjection);
    // Sorted by distance. The extra entry at the end is for the light that is being compared.
    std::array<std::pair<float, const Light*>, PassValues::kLamps + 1> nearest;
    nearest.fill({std::numeric_limits<float>::infinity(), nullptr});
    for (const Light* light : Light::All()) {
        const Vector3& position = light->GetTransform().Position();
        if (light->type == LightType::Directional || !(light->range > 0) || !(light->intensity > 0)) continue;
        if (!frustum.Intersects({position, Vector3::One() * light->range})) continue;
        nearest.back() = {Distance(position, values.cameraPosition.Xyz()), light};
        for (size_t i = nearest.size() - 1; i > 0 && nearest[i].first < nearest[i - 1].first; --i) {
            std::swap(nearest[i], nearest[i - 1]);
        }
    }
    std::array<const Light*, PassValues::kLamps> lamps;
    for (size_t i = 0; i < lamps.size(); ++i) lamps[i] = nearest[i].second;
    return lamps;
}

/// Adds the nearest lamps. `Engine.glsl` describes the values.
void AddLamps(PassValues& values) {
    const auto lamps = NearestLamps(values);
    for (size_t i = 0; i < lamps.size() && lamps[i]; ++i) {
        const Light& light = *lamps[i];
        // The cosine of the angle between the direction of a spotlight and the edge of its cone. Point lights shine in
        // all directions, so the value is below every cosine.
        constexpr float kNoCone = -2;
        const float coneEdge =
            light.type == LightType::Spot ? std::cos(light.spotAngle / 2 * kDegreesToRadians) : kNoCone;
        values.lampPosition[i] = Widened(light.GetTransform().Position(), 1 / (light.range * light.range));
        values.lampColor[i] = AsVector(light.color * light.intensity);
        values.lampCone[i] = Widened(light.GetTransform().Forward(), coneEdge);
    }
}

}  // namespace

PassValues ValuesOf(const Camera& camera) {
    PassValues values;
    values.view = camera.WorldToCameraMatrix();
    values.projection = camera.ProjectionMatrix();
    values.viewProjection = values.projection * values.view;
    values.cameraPosition = Widened(camera.GetTransform().Position(), 1);
    if (const Light* sun = Light::Sun()) {
        values.sunDirection = Widened(-sun->GetTransform().Forward());
        values.sunColor = AsVector(sun->color * sun->intensity);
    }
    const RenderSettings& settings = RenderSettings::Current();
    values.ambientSky = AsVector(settings.ambientSky);
    values.ambientGround = AsVector(settings.ambientGround);
    // `fogRange` contains the distance at which the fog starts, its density, and whether the scene has fog of its own.
    // If it has none, there is still some haze.
    if (settings.fog) {
        constexpr float kHasOwnFog = 1;
        values.fogColor = AsVector(ToLinear(settings.fogColor));
        values.fogRange = {settings.fogStart, settings.fogDensity, kHasOwnFog, 0};
    } else {
        values.fogColor = kHazeColor;
        values.fogRange = kHazeRange;
    }
    AddLamps(values);
    return values;
}

bool LampsReach(const PassValues& values, const Bounds& box) {
    return std::ranges::any_of(values.lampPosition, [&](const Vector4& lamp) {
        // Zero if this entry of the list isn't used.
        const float inverseSquaredRange = lamp.w;
        if (!(inverseSquaredRange > 0)) return false;
        const float squaredDistance = (box.ClosestPoint(lamp.Xyz()) - lamp.Xyz()).SquaredLength();
        return squaredDistance * inverseSquaredRange < 1;
    });
}

}  // namespace Quillory
