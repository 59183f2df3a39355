#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct RemoveBuffStartCDEvent;

/// The skill buttons of the main window. Depending on the skill, a button fires when it is pressed, or aims while it is
/// held and fires when it is released.
class SkillButtons final : public UIController<IngameBaseView> {
private:
    /// Minimum number of frames between pressing and using an aimed skill. If the button is released earlier, the skill
    /// is used as soon as they have passed.
    static constexpr uint64_t kMinHeldFrames = 3;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// Returns the item of the pressed button. If the object isn't a skill button, returns the item of the weapon
    /// skill.
    SkillItemView* ItemOf(const SceneObject& pressed) const;
    /// Returns the item for a `PbProtocol::ESkillSlotType`: that of the expendable skill for
    /// `ESkillSlotType_Expendable`, otherwise that of the weapon skill.
    SkillItemView* ItemOf(int32_t slot) const;
    template <class Visit>
    void ForEachActive(Visit&& visit) const;

    void _onSkillStart(SceneObject& pressed);
    void _onSkillEnd(SceneObject& pressed);
    void _onSkillExtraBtnStart(SceneObject& pressed);
    void onClickCancelSkill();
    void _doSkill(const EvtParam& event);
    void _keyboardDoSkill(const EvtParam& event);

    void OnSkillChange();
    void OnEnergy();
    void OnUses(const EvtParam& event);
    void OnLockChange();
    void OnBuffRemoved(const RemoveBuffStartCDEvent& event);
    void ForgetPresses();
    void OnDeath(const EvtParam& event);
    void OnRecover(const EvtParam& event);
    void OnRoundOver();
    void OnReconnect();
    void ClearStates();
    void OnReset(const EvtParam& event);

    /// Whether the current press comes from auto battle.
    bool mIsAutoBattlePress = false;
};

}  // namespace Quillory
