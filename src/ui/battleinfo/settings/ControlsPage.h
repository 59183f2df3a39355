#pragma once

#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// The settings page for the aiming sensitivity, the volumes, two switches and the language.
class ControlsPage final : public UIController<IngameSettingsView> {
public:
    /// Applies and saves all settings on the page. A new language takes effect at the next launch.
    void Save() const;

private:
    void SetUp() override;
    void Attach() override;

    /// Shows the current sensitivity on the slider.
    void InitSlider();
    void InitVolumes();
    /// Shows the state of the two switches.
    void initcontrols() const;
    void InitLanguageToggle();
    void _onSoundSliderPointExit();

    void SaveSensitivity() const;
    void SaveVolumes() const;
    void SaveChangeLanguage() const;

    std::string curLanguageSelect;
    /// Whether the player is dragging the slider for the sound volume.
    bool m_bSoundSliderPointDown = false;
    /// Position of the sensitivity slider when the page was opened.
    float mInitialSensitivity = 0;
    /// True if the sensitivity slider controls `OperatorControllerNew`, false if it controls the older
    /// `OperatorController`.
    bool bNesSensitity = true;
};

}  // namespace Quillory
