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

/// The pages of the settings window, and a dialog that asks for confirmation.
class IngameSettingsView final : public Component, public IUIView {
public:
    /// The toggles for quality, frame rate, shadows and post-processing. They must be named after the values of these
    /// settings; see the tables in GraphicsPage.cpp.
    Ref<ToggleGroup> toggleGroup, fpsToggleGroup, shadowToggleGroup, ppToggleGroup;
    /// The tabs of the window's pages.
    Ref<Toggle> battleToggle, normalToggle, accountToggle;
    Ref<Slider> senSlider, soundSlider, musicSlider;
    Ref<UI_PointerEventListener> m_OnSoundSliderPointListener;
    /// For these two switches, left means on.
    Ref<UISwitch> m_SensitivityUISwitch, m_VibrationUISwitch;
    Ref<Button> m_SensitivityHelp, m_SensitivityHelpClose, m_bindAccount;
    Ref<SceneObject> m_SensitivityTips, m_Sure;
    Ref<AnimationOperation> animation;
    Ref<Toggle> m_toggleCN, m_toggleEN, m_toggleTC;

    /// The page for the monster mode.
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

    /// Asks the player a question, replacing one that is still open. `key` belongs to the language file "Common".
    /// `showDontAskAgain` adds a toggle for "don't ask again".
    void ShowNotify(const std::string& key, bool showDontAskAgain, const OwnedDelegate<void()>& onSure,
                    const OwnedDelegate<void()>& onCancel);
    void CloseNotify();
};

}  // namespace Quillory
