#pragma once

#include "ui/battleinfo/settings/IngameSettingsView.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

/// The sliders of sensitivity and volumes, the two switches, and the language.
class ControlsPage final : public UIController<IngameSettingsView> {
public:
    /// Applies and stores all settings of the page. The language counts from the next start on.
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
    /// Where the slider stood when the page was shown.
    float mShownSensitivity = 0;
    /// Whether the slider of the sensitivity is that of the `OperatorControllerNew`.
    bool bNesSensitity = true;
};

}  // namespace Quillory
