#pragma once

#include "ui/hud/views/SkillItemView.h"

namespace Quillory {

class SkillComponent;

/// Updates the button of a skill slot, so that it matches the skill that the local player has in this slot. Create a
/// temporary object for each call: `SkillSlot(item).Refresh()`. All methods except `Refresh` require an item that holds
/// a skill.
class SkillSlot {
public:
    explicit SkillSlot(SkillItemView& item);

    /// Shows the skill that is now in the button's slot. Hides the button if the slot is empty.
    void Refresh();
    void OnEnergy();
    void OnLockChange();
    void OnRoundOver();

    void Tick();
    void OnUsed();
    void OnCancelled();
    void _onRemoveBuffStartCD();
    void MakeReady();

    /// Returns the number of uses that the player has left.
    int32_t Uses() const;
    /// Sets the number of uses shown on the button. This number changes as soon as the player uses the skill. The
    /// result of `Uses()` doesn't change until the server responds.
    void ShowUses(int32_t uses);

private:
    void ReadSkill();
    void MakeTimer();
    void _StartSkillBtnCD();
    void StartRefill(float energy);
    /// If an expendable skill has no uses left, locks its button and returns true.
    bool LockIfSpent();
    void _drawSkillName();
    void _drawSkillLock();
    void _drawSkillCDStart(float ratio);
    void _onSkillCDEnd();

    CoolDownSkillButton& Timer() const { return *mItem.SkillCDBtn; }
    Button_CD& CoolDownDisplay() const { return *mItem.Skill_CD; }
    const PbProtocol::SkillInfosData& Row() const { return *mItem.skillInfo; }
    bool IsExpendable() const;
    bool StoresUses() const;
    bool IsCooling() const { return Timer().HaveState(SkillBtnState::CoolDowning); }
    int32_t Energy() const;
    /// Returns the time that the skill needs to refill its energy completely, in whole seconds.
    int32_t RecoverTime() const;

    SkillItemView& mItem;
    const SkillComponent& mSkills;
};

}  // namespace Quillory
