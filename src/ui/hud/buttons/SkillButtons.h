#pragma once

#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

struct BuffAddedEvent;
struct RemoveBuffStartCDEvent;

/// The main window's skill buttons. Depending on the skill, a button either fires when pressed, or aims while held and
/// fires when released.
class SkillButtons final : public UIController<IngameBaseView> {
private:
    /// Minimum number of frames for which an aimed skill's button must be held. If the button is released earlier, the
    /// skill is used once these frames have passed.
    static constexpr uint64_t kMinHeldFrames = 3;

    void SetUp() override;
    void Attach() override;
    void Tick() override;

    /// Returns the skill button that was pressed. If the object isn't a skill button, returns the button of the
    /// weapon's skill.
    SkillItemView* ItemOf(const SceneObject& pressed) const;
    /// Returns the skill button for a `PbProtocol::ESkillSlotType`. For `ESkillSlotType_Expendable`, this is the button
    /// of the expendable skill; for all other slots, it is the button of the weapon's skill.
    SkillItemView* ItemOf(int32_t slot) const;
    /// Calls `visit` for each button whose slot holds a skill.
    template <class Visit>
    void ForEachActive(Visit&& visit) const;

    void _onSkillStart(SceneObject& pressed);
    void UseOrAim(SkillItemView& item, GameEntity& entity);
    static void CancelRunningSkill(SkillItemView& item, GameEntity& entity, int32_t cancelAction);
    void _onSkillEnd(SceneObject& pressed);
    void _onSkillExtraBtnStart(SceneObject& pressed);
    void onClickCancelSkill();
    void _doSkill(const EvtParam& event);
    void _keyboardDoSkill(const EvtParam& event);

    void OnSkillChange();
    void OnEnergy();
    void OnUses(const EvtParam& event);
    void OnLockChange();
    void OnBuffAdded(const BuffAddedEvent& event);
    void OnBuffRemoved(const RemoveBuffStartCDEvent& event);
    void CancelPresses();
    void OnDeath(const EvtParam& event);
    void OnRecover(const EvtParam& event);
    void OnRoundOver();
    void OnReconnect();
    void ResetAllButtons();
    void OnSkillFailed(const EvtParam& event);

    /// Whether the current press comes from auto battle.
    bool mIsAutoBattlePress = false;
};

}  // namespace Quillory
