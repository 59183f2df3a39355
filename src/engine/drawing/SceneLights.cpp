#include "engine/drawing/SceneLights.h"

#include "engine/math/Frustum.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/RenderSettings.h"

namespace Quillory {

namespace {

constexpr Vector4 kHazeColor{0.7f, 0.84f, 0.98f, 1};
/// The haze starts at a distance of 14 m. At 125 m, it covers half of an object's colour.
constexpr Vector4 kHazeRange{14, 0.0062f, 0, 0};

Vector4 Widened(const Vector3& v, float w = 0) {
    return {v.x, v.y, v.z, w};
}

Vector4 AsVector(const Color& color) {
    return {color.r, color.g, color.b, color.a};
}

void AddLamps(PassValues& values) {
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
    for (size_t i = 0; i < PassValues::kLamps && nearest[i].second; ++i) {
        const Light& light = *nearest[i].second;
        const float cone = light.type == LightType::Spot ? std::cos(light.spotAngle / 2 * kDegreesToRadians) : -2;
        values.lampPosition[i] = Widened(light.GetTransform().Position(), 1 / (light.range * light.range));
        values.lampColor[i] = AsVector(light.color * light.intensity);
        values.lampCone[i] = Widened(light.GetTransform().Forward(), cone);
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
    const RenderSettings& air = RenderSettings::Current();
    values.ambientSky = AsVector(air.ambientSky);
    values.ambientGround = AsVector(air.ambientGround);
    values.fogColor = air.fog ? AsVector(air.fogColor * air.fogColor) : kHazeColor;
    values.fogRange = air.fog ? Vector4{air.fogStart, air.fogDensity, 1, 0} : kHazeRange;
    AddLamps(values);
    return values;
}

bool LampsReach(const PassValues& values, const Bounds& box) {
    return std::ranges::any_of(values.lampPosition, [&](const Vector4& lamp) {
        return lamp.w > 0 && (box.ClosestPoint(lamp.Xyz()) - lamp.Xyz()).SquaredLength() * lamp.w < 1;
    });
}

}  // namespace Quillory
