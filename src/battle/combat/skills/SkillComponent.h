#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Stores an actor's skills. Each skill belongs to a slot, such as `ESkillSlotType_Weapon`. Getters return 0, false or
/// null for a value that was never set.
class SkillComponent final : public IComponent {
public:
    using Slot = PbProtocol::ESkillSlotType;

    /// Changes since the last fixed step. `SkillSystem` reports them to the HUD, except for `isNewSkillLevel`.
    bool isNewSkillId = false;
    bool isEnergyChange = false;
    bool isNewSkillLevel = false;
    bool isSkillLockStateChange = false;
    bool isCanUseCntChange = false;

    void SetNewSkillId(int32_t skillId, int32_t skillActionId, Slot slot);
    int32_t GetCurrentSkillId(Slot slot) const { return Of(slot).skillId; }
    int32_t GetCurrentSkillActionId(Slot slot) const { return Of(slot).actionId; }
    const PbProtocol::SkillInfosData* GetSkillInfosData(Slot slot) const { return Of(slot).row; }
    /// Returns all slots for which `SetNewSkillId` has been called, even if the ID was 0. The slots are in the order of
    /// the first calls.
    const std::vector<Slot>& GetAllSkillId() const { return mFilled; }
    /// Returns the slot that contains the skill, or the weapon's slot if there is none.
    Slot GetESkillSlotTypeById(int32_t skillId) const;

    /// Sets the skill's level, which starts at 1, and the cooldown for that level. Call `SetNewSkillId` first: the
    /// skill's table row defines the cooldown.
    void SetNewSkillLevel(int32_t level, Slot slot);
    int32_t GetNewSlillLevel(Slot slot) const { return Of(slot).level; }
    float GetSkillRecoverTime(Slot slot) const { return Of(slot).recoverTime; }

    void SetEnergyNum(int32_t energy, Slot slot);
    void SetEnergyNum(int32_t skillId, int32_t energy) { SetEnergyNum(energy, GetESkillSlotTypeById(skillId)); }
    /// Sets the energy and the number of uses from the server's data.
    void SetEnergyNum(const PbProtocol::ActorSkillData& data);
    int32_t GetEnergyNum(Slot slot) const { return Of(slot).energy; }
    void SetUseCnt(int32_t count, Slot slot);
    int32_t GetCanUseNum(Slot slot) const { return Of(slot).uses; }

    bool IsSkillLock(Slot slot) const { return Of(slot).locked; }
    void SetSkillLockState(bool locked, Slot slot);
    /// Locks or unlocks all slots except `ESkillSlotType_Temp`.
    void SetSkilLockStateAll(bool locked);

private:
    struct Skill {
        Slot slot{};
        int32_t skillId = 0, actionId = 0;
        const PbProtocol::SkillInfosData* row = nullptr;
        int32_t level = 0, energy = 0, uses = 0;
        float recoverTime = 0;
        bool hasUses = false, locked = false;
    };

    const Skill& Of(Slot slot) const;
    Skill& Edit(Slot slot);

    std::vector<Skill> mSkills;
    std::vector<Slot> mFilled;
};

}  // namespace Quillory
