#pragma once

#include "ui/hud/views/SkillItemView.h"

namespace Quillory {

class SkillComponent;

/// Keeps the timer and the look of a skill button in step with the local player's slot. Made for one call; all but
/// `Refresh` need an item that holds a skill.
class SkillSlot {
public:
    explicit SkillSlot(SkillItemView& item);

    /// Takes over the skill of the player's slot, if it has one.
    void Refresh();
    void OnEnergy();
    void OnLockChange();
    void OnRoundOver();

    void Tick();
    void OnUsed();
    void OnCancelled();
    void _onRemoveBuffStartCD();
    void MakeReady();

    /// `Uses` gives the uses that the player has left; `ShowUses` sets what the button shows.
    int32_t Uses() const;
    void ShowUses(int32_t uses);

private:
    void TakeSkill();
    void MakeTimer();
    void _StartSkillBtnCD();
    void StartRefill(float energy);
    /// Locks a second skill that has no use left.
    bool LockIfSpent();
    void _drawSkillName();
    void _drawSkillLock();
    void _drawSkillCDStart(float part);
    void _onSkillCDEnd();

    CoolDownSkillButton& Timer() const { return *mItem.SkillCDBtn; }
    Button_CD& Look() const { return *mItem.Skill_CD; }
    const PbProtocol::SkillInfosData& Row() const { return *mItem.skillInfo; }
    bool IsExpendable() const;
    bool StoresUses() const;
    bool IsCooling() const { return Timer().HaveState(SkillBtnState::CoolDowning); }
    int32_t Energy() const;
    /// The time of a refill in whole seconds.
    int32_t RecoverTime() const;

    SkillItemView& mItem;
    const SkillComponent& mSkills;
};

}  // namespace Quillory
