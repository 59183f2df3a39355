#include "ui/battleinfo/settings/ControlsPage.h"

#include <array>

#include "battle/BattleWorld.h"
#include "battle/UtilState.h"
#include "battle/weapons/OperatorController.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "core/lua/LuaManager.h"
#include "engine/files/Preferences.h"
#include "engine/ui/widgets/Slider.h"
#include "engine/ui/widgets/Toggle.h"
#include "platform/device/DeviceServices.h"
#include "render/audio/AudioManager.h"
#include "ui/framework/listeners/PointerRelays.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

namespace {

constexpr int32_t kNoScope = 0;
constexpr int32_t kPreviewClip = 12;
constexpr const char* kLanguageKey = LocalizationManager::Pref_Localization_Language;

std::array<std::pair<Toggle*, const char*>, 3> LanguagesOf(const IngameSettingsView& view) {
    return {
        {{&*view.m_toggleCN, "Chinese"}, {&*view.m_toggleEN, "English"}, {&*view.m_toggleTC, "TraditionalChinese"}}};
}

AudioManager& SettingsAudio() {
    return need(Manager::Get<AudioManager>(), "audio manager");
}

float SavedVolume(const char* key, std::string_view defaultRow) {
    return Preferences::GetFloat(key, static_cast<float>(HudUtil::ConfigInt(defaultRow, 100)) / 100);
}

// The sensitivity has two implementations: `OperatorControllerNew` and the older `OperatorController`. The field
// `_Smoothing` of the new one decides which of them is in use.

/// Loads the aiming sensitivity outside battles, where only scripts know the player's weapon.
void LoadLobbySensitivity(bool usesNewController) {
    auto& scripts = need(Manager::Get<LuaManager>(), "scripts");
    const auto weapon = scripts.InvokeLuaFunction<int32_t>("WeaponModuleGetCurWeaponId", SharedWithScripts().playerId);
    if (usesNewController) {
        OperatorControllerNew::Instance().SetWeaponId(weapon);
        OperatorControllerNew::Instance().ResetSensitivityValue(kNoScope);
    } else {
        OperatorController::Instance().SetWeaponId(weapon);
        OperatorController::Instance().ResetHorizontalValue(kNoScope);
    }
}

}  // namespace

void ControlsPage::SetUp() {
    curLanguageSelect = need(Manager::Get<LocalizationManager>(), "texts").CurrentLanguage();
    OperatorControllerNew::ReadSensitiveSwitch();
    OperatorControllerNew::ReadVibrationSwitch();
    bNesSensitity = OperatorControllerNew::Instance()._Smoothing != 0;
}

void ControlsPage::Attach() {
    InitSlider();
    InitVolumes();
    initcontrols();
    InitLanguageToggle();
    mWidgets.OnClick(m_View->m_SensitivityHelp, {this, [this] { HudUtil::Show(m_View->m_SensitivityTips, true); }});
    mWidgets.OnClick(m_View->m_SensitivityHelpClose,
                     {this, [this] { HudUtil::Show(m_View->m_SensitivityTips, false); }});
}

void ControlsPage::InitSlider() {
    const bool usesNewController = bNesSensitity;
    // In a battle, the sensitivity for the player's weapon is already loaded.
    const bool isInLobby = !LocalPlayer();
    if (isInLobby) LoadLobbySensitivity(usesNewController);

    const auto& newer = OperatorControllerNew::Instance();
    const auto& older = OperatorController::Instance();
    if (usesNewController) {
        m_View->senSlider->SetValue(
            InverseLerp(newer.Camera2_MinXSpeed, newer.Camera2_MaxXSpeed, newer.Camera2_InitXSpeed));
    } else {
        m_View->senSlider->SetValue(
            InverseLerp(older.minhorizontalValue, older.maxhorizontalValue, older.horizontalValue));
    }
    mInitialSensitivity = m_View->senSlider->Value();
}

/// Shows the saved volumes on the sliders. The music can be heard all the time, so it follows its slider immediately.
/// The volume of the sounds only changes when the pointer leaves the slider, together with a sound as a sample.
void ControlsPage::InitVolumes() {
    AudioManager& audio = SettingsAudio();

    audio.SetSoundVolume(SavedVolume(AudioManager::kSoundVolumeKey, "SoundEffect_volume"));
    m_View->soundSlider->SetValue(audio.SoundVolume());
    m_bSoundSliderPointDown = false;
    UI_PointerEventListener& pointer = *m_View->m_OnSoundSliderPointListener;
    mWidgets.Add(pointer, pointer.m_kPointerDownEvent, {this, [this](const auto&) { m_bSoundSliderPointDown = true; }});
    mWidgets.Add(pointer, pointer.m_kPointerExitEvent, {this, [this](const auto&) { _onSoundSliderPointExit(); }});

    Slider& music = *m_View->musicSlider;
    audio.SetMusicVolume(SavedVolume(AudioManager::kMusicVolumeKey, "Music_volume"));
    music.SetValue(audio.MusicVolume());
    mWidgets.Add(music, music.onValueChanged, {this, [](float volume) { SettingsAudio().SetMusicVolume(volume); }});
}

/// Called when the pointer leaves the slider for the sound volume, even if it only moved across it.
void ControlsPage::_onSoundSliderPointExit() {
    const bool wasDragging = std::exchange(m_bSoundSliderPointDown, false);
    if (!wasDragging) return;
    SettingsAudio().SetSoundVolume(m_View->soundSlider->Value());
    SettingsAudio().Play2DVoiceByClipID(kPreviewClip, /*bSingle=*/true);
}

void ControlsPage::initcontrols() const {
    m_View->m_SensitivityUISwitch->SetActive(true);
    m_View->m_SensitivityUISwitch->SetSelect(OperatorControllerNew::Instance().EnableSensitivity, true);
    m_View->m_VibrationUISwitch->SetActive(true);
    m_View->m_VibrationUISwitch->SetSelect(DeviceServices::Get().hapticsEnabled, true);
}

void ControlsPage::InitLanguageToggle() {
    curLanguageSelect = Preferences::GetString(kLanguageKey, curLanguageSelect);
    for (const auto& [toggle, language] : LanguagesOf(*m_View)) {
        toggle->SetIsOn(curLanguageSelect == language);
        const auto changed = [this, chosen = language](bool isOn) {
            if (isOn) curLanguageSelect = chosen;
        };
        mWidgets.Add(*toggle, toggle->onValueChanged, {this, changed});
    }
}

void ControlsPage::Save() const {
    SaveSensitivity();
    SaveVolumes();
    OperatorControllerNew::SetSensitiveSwitch(m_View->m_SensitivityUISwitch->IsLeft());
    OperatorControllerNew::SetVibrationSwitch(m_View->m_VibrationUISwitch->IsLeft());
    SaveChangeLanguage();
}

// Applies the position of the sensitivity slider to the camera, and saves it.
void ControlsPage::SaveSensitivity() const {
    // Keep the camera's speeds if the player hasn't moved the slider. The slider sets several speeds at once, so
    // recalculating them could change some of them.
    const float position = m_View->senSlider->Value();
    if (position == mInitialSensitivity) return;

    // The slider is for aiming without a scope. Scopes have speeds of their own.
    const auto chosen = [position](float min, float max) { return position * (max - min) + min; };
    const bool usesNewController = bNesSensitity;
    if (usesNewController) {
        auto& newer = OperatorControllerNew::Instance();
        newer.Camera2_InitXSpeed = chosen(newer.Camera2_MinXSpeed, newer.Camera2_MaxXSpeed);
        newer.Camera2_InitYSpeed = chosen(newer.Camera2_MinYSpeed, newer.Camera2_MaxYSpeed);
        newer.SetSensitivityValue(kNoScope);  // Saves the new speeds.
    } else {
        auto& older = OperatorController::Instance();
        older.horizontalValue = chosen(older.minhorizontalValue, older.maxhorizontalValue);
        older.SetHorizontalValue(kNoScope);  // Saves the new value.
    }
}

void ControlsPage::SaveVolumes() const {
    SettingsAudio().SetSoundVolume(m_View->soundSlider->Value());
    Preferences::SetFloat(AudioManager::kSoundVolumeKey, m_View->soundSlider->Value());
    SettingsAudio().SetMusicVolume(m_View->musicSlider->Value());
    Preferences::SetFloat(AudioManager::kMusicVolumeKey, m_View->musicSlider->Value());
}

void ControlsPage::SaveChangeLanguage() const {
    // The default value isn't used: `LocalizationManager` saves a language when the game is started for the first time.
    if (curLanguageSelect == Preferences::GetString(kLanguageKey, curLanguageSelect)) return;
    Preferences::SetString(kLanguageKey, curLanguageSelect);
    Preferences::Save();
    if (auto* scripts = Manager::Get<LuaManager>())
        scripts->CallFunction("NotifyPopup.Show", /*title=*/ScriptValue(),
                              HudUtil::Localize("PleaseLoginAgain", "Common"));
}

}  // namespace Quillory
