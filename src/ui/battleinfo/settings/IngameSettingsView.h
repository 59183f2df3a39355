#pragma once

#include <vector>

#include "engine/content/FieldList.h"
#include "engine/text/Label.h"
#include "engine/ui/widgets/Button.h"
#include "engine/ui/widgets/Slider.h"
#include "engine/ui/widgets/Toggle.h"
#include "ui/framework/listeners/PointerRelays.h"
#include "ui/framework/states/AnimationOperation.h"
#include "ui/framework/widgets/UISwitch.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

class PVESkillItemView;

/// The settings pages, and a confirmation dialog.
class IngameSettingsView final : public Component, public IUIView {
public:
    /// Toggles for quality, frame rate, shadows and post-processing. Their names select the values; see the tables in
    /// GraphicsPage.cpp.
    Ref<ToggleGroup> toggleGroup, fpsToggleGroup, shadowToggleGroup, ppToggleGroup;
    /// Tabs for the pages.
    Ref<Toggle> battleToggle, normalToggle, accountToggle;
    Ref<Slider> senSlider, soundSlider, musicSlider;
    Ref<UI_PointerEventListener> m_OnSoundSliderPointListener;
    /// The left position of these two switches means "on".
    Ref<UISwitch> m_SensitivityUISwitch, m_VibrationUISwitch;
    Ref<Button> m_SensitivityHelp, m_SensitivityHelpClose, m_bindAccount;
    Ref<SceneObject> m_SensitivityTips, m_Sure;
    Ref<AnimationOperation> animation;
    Ref<Toggle> m_toggleCN, m_toggleEN, m_toggleTC;

    /// Elements of the settings page for the monster mode.
    Ref<Label> m_Time, m_KillNum, m_Coin;
    Ref<Button> m_Exit;
    std::vector<Ref<PVESkillItemView>> m_attackSkills, m_passiveSkills, m_buffSkills;

    Ref<SceneObject> m_notifyPanel;
    Ref<Toggle> m_notifyToggle;
    Ref<Button> m_confirmBtn, m_cancelBtn;
    Ref<Label> m_notifyTitle, m_notifyContent, m_notifyToggleText, m_notifyCancelText, m_notifySureText;

    static const FieldList& Fields();

    void CreateView(SceneObject&) override {}
    void DestroyView() override {}
    void CreatePVESkillItem();

    /// Opens the confirmation dialog, replacing any open one. `key` selects its text in the language file "Common". If
    /// `showDontAskAgain` is true, the dialog has a "don't ask again" toggle.
    void ShowNotify(const std::string& key, bool showDontAskAgain, const OwnedDelegate<void()>& onSure,
                    const OwnedDelegate<void()>& onCancel);
    void CloseNotify();
};

}  // namespace Quillory
