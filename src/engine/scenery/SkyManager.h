#pragma once

#include "engine/render/Light.h"
#include "engine/render/RenderSettings.h"

namespace Quillory {

/// One kind of weather: sunlight, fog and sky, and effect objects such as rain.
struct WeatherProfile : RenderSettings {
    int32_t id = 0;
    Color sunColor = Color::White();
    float sunIntensity = 1;
    /// Rotation of the sun as pitch, yaw and roll. If not set, the sun keeps its rotation.
    std::optional<Vector3> sunRotation;
    std::vector<Ref<SceneObject>> effects;

    FIELDS_AND_BASE(WeatherProfile, RenderSettings, id, sunColor, sunIntensity, sunRotation, effects)
};

/// Switches a scene between kinds of weather. While the component is disabled, all effects are hidden, and the scene
/// has its usual fog, light and sky. Weather that is set during that time appears when the component is enabled again.
class SkyManager final : public SceneLighting {
public:
    std::vector<WeatherProfile> profiles;
    /// The light that represents the sun; null for the brightest directional light.
    Ref<Light> sun;

    FIELDS(SkyManager, profiles, sun, mWeather)

    /// Returns false, and changes nothing, if no profile has this ID.
    bool SetWeather(int32_t id);
    /// Sets whether effect objects may be shown. They are hidden if the graphics quality is too low.
    void SetEffectsAllowed(bool allowed);

protected:
    void OnEnable() override { Apply(); }
    /// Applies the weather again, because the sun's `Light` may not have been enabled yet when `OnEnable` was called.
    void Start() override { Apply(); }
    void OnDisable() override;

private:
    const WeatherProfile* ProfileOf(int32_t id) const;
    /// Shows the current weather. If it has no profile, only hides the effect objects. Called when this component is
    /// enabled, and whenever the weather changes.
    void Apply();
    /// Shows the effect objects of the profile, and hides all others. Null hides them all.
    void ShowEffects(const WeatherProfile* current);

    int32_t mWeather = 0;
    bool mEffectsAllowed = true;
};

}  // namespace Quillory
