#pragma once

#include "engine/render/Light.h"
#include "engine/render/RenderSettings.h"

namespace Quillory {

/// One weather: its sun, its air and sky, and the objects that show it, such as rain.
struct WeatherProfile : RenderSettings {
    int32_t id = 0;
    Color sunColor = Color::White();
    float sunIntensity = 1;
    /// Pitch, yaw and roll; left out, the sun stays where it stands.
    std::optional<Vector3> sunRotation;
    std::vector<Ref<SceneObject>> effects;

    FIELDS_AND_BASE(WeatherProfile, RenderSettings, id, sunColor, sunIntensity, sunRotation, effects)
};

/// Gives a scene one of its weathers. Switched off, it hides all effects and hands the air back to the scene; a weather
/// that is chosen meanwhile comes when it is switched on again.
class SkyManager final : public SceneLighting {
public:
    std::vector<WeatherProfile> profiles;
    /// None for the brightest directional light.
    Ref<Light> sun;

    FIELDS(SkyManager, profiles, sun, mWeather)

    /// False, and no change, for an id that no profile has.
    bool SetWeather(int32_t id);
    /// Whether the quality is high enough for the effect objects.
    void SetEffectsAllowed(bool allowed);

protected:
    void OnEnable() override { Apply(); }
    /// By then the sun is there, wherever it stands in the scene.
    void Start() override { Apply(); }
    void OnDisable() override;

private:
    const WeatherProfile* ProfileOf(int32_t id) const;
    void Apply();
    void ShowEffects(const WeatherProfile* shown);

    int32_t mWeather = 0;
    bool mEffectsAllowed = true;
};

}  // namespace Quillory
