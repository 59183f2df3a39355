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

    void InitSlider();
    void InitVolumes();
    void initcontrols() const;
    void InitLanguageToggle();
    void _onSoundSliderPointExit();

    void SaveSensitivity() const;
    void SaveVolumes() const;
    void SaveChangeLanguage() const;

    std::string curLanguageSelect;
    bool m_bSoundSliderPointDown = false;
    float mInitialSensitivity = 0;
    /// True if the sensitivity slider controls `OperatorControllerNew`, false if it controls the older
    /// `OperatorController`.
    bool bNesSensitity = true;
};

}  // namespace Quillory
