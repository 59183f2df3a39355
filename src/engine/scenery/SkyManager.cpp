#include "engine/scenery/SkyManager.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

const WeatherProfile* SkyManager::ProfileOf(int32_t id) const {
    const auto found = std::ranges::find(profiles, id, &WeatherProfile::id);
    return found == profiles.end() ? nullptr : &*found;
}

bool SkyManager::SetWeather(int32_t id) {
    if (!ProfileOf(id)) return false;
    mWeather = id;
    if (IsActiveAndEnabled()) Apply();
    return true;
}

void SkyManager::SetEffectsAllowed(bool allowed) {
    mEffectsAllowed = allowed;
    if (IsActiveAndEnabled()) ShowEffects(ProfileOf(mWeather));
}

void SkyManager::Apply() {
    const WeatherProfile* profile = ProfileOf(mWeather);
    if (!profile) return ShowEffects(nullptr);

    // A `SceneLighting` contains the settings that it applies to the scene. Replace them with those of the weather.
    RenderSettings& ownSettings = *this;
    ownSettings = *profile;
    SceneLighting::OnEnable();

    if (Light* light = sun ? sun.Get() : Light::Sun()) {
        light->color = profile->sunColor;
        light->intensity = profile->sunIntensity;
        if (profile->sunRotation) light->GetTransform().SetEulerAngles(*profile->sunRotation);
    }
    ShowEffects(profile);
}

void SkyManager::ShowEffects(const WeatherProfile* current) {
    // An effect may belong to several kinds of weather. Leave it active when changing between them, so that it isn't
    // interrupted.
    const auto visibleEffects = current && mEffectsAllowed ? current->effects : std::vector<Ref<SceneObject>>();
    for (const WeatherProfile& profile : profiles) {
        for (const Ref<SceneObject>& effect : profile.effects) {
            if (effect) effect->SetActive(std::ranges::find(visibleEffects, effect) != visibleEffects.end());
        }
    }
}

void SkyManager::OnDisable() {
    SceneLighting::OnDisable();
    ShowEffects(nullptr);
}

REGISTER_COMPONENT(SkyManager)

}  // namespace Quillory
