#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The skills of an actor by slot. What a slot was never told is 0, false or none.
class SkillComponent final : public IComponent {
public:
    using Slot = PbProtocol::ESkillSlotType;

    /// What the next fixed step tells the HUD of.
    bool isNewSkillId = false;
    bool isEnergyChange = false;
    bool isNewSkillLevel = false;
    bool isSkillLockStateChange = false;
    bool isCanUseCntChange = false;

    void SetNewSkillId(int32_t skillId, int32_t skillActionId, Slot slot);
    int32_t GetCurrentSkillId(Slot slot) const { return Of(slot).skillId; }
    int32_t GetCurrentSkillActionId(Slot slot) const { return Of(slot).actionId; }
    const PbProtocol::SkillInfosData* GetSkillInfosData(Slot slot) const { return Of(slot).row; }
    /// The slots that were given a skill, be it 0, in that order.
    const std::vector<Slot>& GetAllSkillId() const { return mFilled; }
    /// The slot that holds the skill; the weapon's when none does.
    Slot GetESkillSlotTypeById(int32_t skillId) const;

    /// Sets the level, counted from 1; after the slot's skill, whose row gives the time to recover.
    void SetNewSkillLevel(int32_t level, Slot slot);
    int32_t GetNewSlillLevel(Slot slot) const { return Of(slot).level; }
    float GetSkillRecoverTime(Slot slot) const { return Of(slot).recoverTime; }

    void SetEnergyNum(int32_t energy, Slot slot);
    void SetEnergyNum(int32_t skillId, int32_t energy) { SetEnergyNum(energy, GetESkillSlotTypeById(skillId)); }
    /// Takes over energy and uses, as the server tells them.
    void SetEnergyNum(const PbProtocol::ActorSkillData& data);
    int32_t GetEnergyNum(Slot slot) const { return Of(slot).energy; }
    void SetUseCnt(int32_t count, Slot slot);
    int32_t GetCanUseNum(Slot slot) const { return Of(slot).uses; }

    bool IsSkillLock(Slot slot) const { return Of(slot).locked; }
    void SetSkillLockState(bool locked, Slot slot);
    /// Locks or unlocks all slots but the temporary one.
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
