#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct RemoveBuffStartCDEvent;

/// The skill buttons of the main window. One fires on its press, or aims from then on and fires on its release.
class SkillButtons final : public UIController<IngameBaseView> {
private:
    /// The fewest frames between the press of an aimed skill and its use. An earlier release waits for them.
    static constexpr uint64_t kLeastHeldFrames = 3;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// The item of the pressed button; the weapon's item for any other object.
    SkillItemView* ItemOf(const SceneObject& pressed) const;
    /// The second slot's item for 2, as an event's `iParam` names it, else the weapon's.
    SkillItemView* ItemOf(int32_t slot) const;
    template <class Visit>
    void ForEachActive(Visit&& visit) const;

    void _onSkillStart(SceneObject& pressed);
    void _onSkillEnd(SceneObject& pressed);
    void _onSkillExtraBtnStart(SceneObject& pressed);
    void onClickCancelSkill();
    void _doSkill(const EvtParam& told);
    void _keyboardDoSkill(const EvtParam& told);

    void OnSkillChange();
    void OnEnergy();
    void OnUses(const EvtParam& told);
    void OnLockChange();
    void OnBuffRemoved(const RemoveBuffStartCDEvent& told);
    void ForgetPresses();
    void OnDeath(const EvtParam& told);
    void OnRecover(const EvtParam& told);
    void OnRoundOver();
    void OnReconnect();
    void ClearStates();
    void OnReset(const EvtParam& told);

    bool mMachinePresses = false;
};

}  // namespace Quillory
