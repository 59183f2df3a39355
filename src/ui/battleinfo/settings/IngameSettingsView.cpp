#include "ui/battleinfo/settings/IngameSettingsView.h"

#include "battle/events/WeaponEvents.h"
#include "core/events/RaiseEvent.h"
#include "engine/scene/ComponentClass.h"
#include "ui/framework/helpers/LayoutHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/pve/skills/PVESkillItemView.h"

namespace Quillory {

/// Lists the fields that the window's object template sets; new ones must be added here. The macro `FIELDS`, which
/// other views use for this, can't be used in the header, where `PVESkillItemView` is only declared.
const FieldList& IngameSettingsView::Fields() {
    using Owner = IngameSettingsView;
    static const FieldList list(std::vector<StoredField>{QUILLORY_EACH(
        QUILLORY_FIELD, toggleGroup, fpsToggleGroup, shadowToggleGroup, ppToggleGroup, battleToggle, normalToggle,
        accountToggle, senSlider, soundSlider, musicSlider, m_OnSoundSliderPointListener, m_SensitivityUISwitch,
        m_VibrationUISwitch, m_SensitivityHelp, m_SensitivityHelpClose, m_bindAccount, m_SensitivityTips, m_Sure,
        animation, m_toggleCN, m_toggleEN, m_toggleTC, m_Time, m_KillNum, m_Coin, m_Exit, m_attackSkills,
        m_passiveSkills, m_buffSkills, m_notifyPanel, m_notifyToggle, m_confirmBtn, m_cancelBtn, m_notifyTitle,
        m_notifyContent, m_notifyToggleText, m_notifyCancelText, m_notifySureText)});
    return list;
}

void IngameSettingsView::CreatePVESkillItem() {
    for (const auto* slots : {&m_attackSkills, &m_passiveSkills, &m_buffSkills}) {
        for (const Ref<PVESkillItemView>& slot : *slots) {
            if (slot) slot->CreateView();
        }
    }
}

void IngameSettingsView::ShowNotify(const std::string& key, bool showDontAskAgain, const OwnedDelegate<void()>& onSure,
                                    const OwnedDelegate<void()>& onCancel) {
    const auto write = [](const Ref<Label>& label, const std::string& text) {
        HudUtil::Write(label, HudUtil::Localize(text, "Common"));
    };
    HudUtil::Show(m_notifyPanel, true);
    HudUtil::Show(m_notifyToggle, showDontAskAgain);
    write(m_notifyTitle, "PopUp_Notification");
    write(m_notifyContent, key);
    write(m_notifyToggleText, "Dont_Show_Tips");
    write(m_notifyCancelText, "Button_Cancel");
    write(m_notifySureText, "Button_Sure");
    if (m_notifyToggleText) ForceRebuildLayoutImmediate(m_notifyToggleText->GetTransform());
    m_confirmBtn->onClick.SetListener(onSure);
    m_cancelBtn->onClick.SetListener(onCancel);
}

void IngameSettingsView::CloseNotify() {
    HudUtil::Show(m_notifyPanel, false);
    m_confirmBtn->onClick.RemoveAllListeners();
    m_cancelBtn->onClick.RemoveAllListeners();
}

/// Hides the crosshair while this object is active or, if `HideCorssHairOnEnable` is false, while it is inactive.
class GameCorssHairSetting final : public Component {
public:
    bool HideCorssHairOnEnable = false;

    FIELDS(GameCorssHairSetting, HideCorssHairOnEnable)

private:
    void OnEnable() override { SetCrossHairHidden(HideCorssHairOnEnable); }
    void OnDisable() override { SetCrossHairHidden(!HideCorssHairOnEnable); }

    static void SetCrossHairHidden(bool hides) { RaiseEvent(HideCrossHairEvent{.isHidden = hides}); }
};

REGISTER_COMPONENT(IngameSettingsView)
REGISTER_COMPONENT(GameCorssHairSetting)

}  // namespace Quillory
