#pragma once

#include "ui/hud/views/SkillItemView.h"

namespace Quillory {

class SkillComponent;

/// Updates the button of a skill slot, so that it matches the skill that the local player has in this slot. Create a
/// temporary object for each call: `SkillSlot(item).Refresh()`. All methods except `Refresh` require an item that holds
/// a skill.
///
/// A skill needs energy. Using it consumes all of its energy, which then refills; this is the skill's cooldown. There
/// are two special kinds of skills:
/// - Some skills store several uses. Each time their energy is full, they regain one use.
/// - Expendable skills, such as grenades, have a limited number of uses, and are locked when none are left.
///
/// The server determines the energy and the uses. The button doesn't wait for the server: it shows a use immediately,
/// and estimates the energy between the server's reports.
class SkillSlot {
public:
    explicit SkillSlot(SkillItemView& item);

    /// Shows the skill that is now in the button's slot. Hides the button if the slot is empty.
    void Refresh();
    /// Called when the server has reported the skill's energy.
    void OnEnergy();
    /// Called when the game has locked or unlocked the slot.
    void OnLockChange();
    void OnRoundOver();
    /// After the player has used the skill, `OnEnergy` ignores reports of full energy for a second, because the server
    /// may have sent them before it knew of this use. This function ends that.
    void TrustNextReport() { Timer().usedAt = -1; }

    void Tick();
    /// Called when the player has used the skill.
    void OnUsed();
    /// Called when a skill that seemed to have ended is still running: lets the next press cancel it again.
    void OnContinued();
    /// Called when the player has cancelled the running skill.
    void OnCancelled();
    /// Starts the cooldown of a skill that only refills after its buff has ended.
    void _onRemoveBuffStartCD();
    /// Ends the cooldown without a sound or an animation.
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
    /// Starts the cooldown. `energy` is the skill's current energy. If it is 0, the button doesn't change until the
    /// server reports more.
    void StartRefill(float energy);
    /// If an expendable skill has no uses left, locks its button and returns true.
    bool LockIfSpent();
    void Unlock();
    /// Returns whether the server has sent the reported energy before it knew that the player has used the skill.
    bool IsReportOutdated() const;
    void _drawSkillName();
    void _drawSkillLock();
    /// Shows the button as cooling down. `ratio` is the part of the energy that has refilled, from 0 to 1.
    void _drawSkillCDStart(float ratio);
    void _onSkillCDEnd();

    CoolDownSkillButton& Timer() const { return *mItem.SkillCDBtn; }
    Button_CD& CoolDownDisplay() const { return *mItem.Skill_CD; }
    const PbProtocol::SkillInfosData& Row() const { return *mItem.skillInfo; }
    bool IsExpendable() const;
    /// Returns whether the skill can store several uses.
    bool StoresUses() const;
    bool IsCooling() const { return Timer().HaveState(SkillBtnState::CoolDowning); }
    /// Returns the energy that the server has last reported.
    int32_t Energy() const;
    bool HasFullEnergy() const;
    /// Returns whether nothing has to refill: the energy is full, and no stored use is missing.
    bool IsFull() const;
    /// Returns the time that the skill needs to refill its energy completely, in whole seconds.
    int32_t RecoverTime() const;

    SkillItemView& mItem;
    const SkillComponent& mSkills;
};

}  // namespace Quillory
