#include "battle/combat/skills/SkillComponent.h"

#include "actions/config/EntryForLevel.h"
#include "core/managers/Manager.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

const SkillComponent::Skill& SkillComponent::Of(Slot slot) const {
    static constexpr Skill kEmpty;
    const auto found = std::ranges::find(mSkills, slot, &Skill::slot);
    return found == mSkills.end() ? kEmpty : *found;
}

SkillComponent::Skill& SkillComponent::Edit(Slot slot) {
    const auto found = std::ranges::find(mSkills, slot, &Skill::slot);
    return found == mSkills.end() ? mSkills.emplace_back(Skill{slot}) : *found;
}

void SkillComponent::SetNewSkillId(int32_t skillId, int32_t skillActionId, Slot slot) {
    Skill& skill = Edit(slot);
    skill.skillId = skillId;
    skill.actionId = skillActionId;
    skill.row = need(Manager::Get<ProfileManager>(), "config tables").GetSkillInfosDataByID(skillId);
    if (std::ranges::count(mFilled, slot) == 0) mFilled.push_back(slot);
    isNewSkillId = true;
}

SkillComponent::Slot SkillComponent::GetESkillSlotTypeById(int32_t skillId) const {
    for (const Slot slot : mFilled) {
        if (Of(slot).skillId == skillId) return slot;
    }
    return PbProtocol::ESkillSlotType_Weapon;
}

void SkillComponent::SetNewSkillLevel(int32_t level, Slot slot) {
    Skill& skill = Edit(slot);
    skill.level = level;
    if (!skill.row) return;
    const int32_t* time = skill.row->cool_down ? EntryForLevel(skill.row->cool_down->values, level) : nullptr;
    skill.recoverTime = time ? static_cast<float>(*time) : 0;
    isNewSkillLevel = true;
}

void SkillComponent::SetEnergyNum(int32_t energy, Slot slot) {
    Edit(slot).energy = energy;
    isEnergyChange = true;
}

void SkillComponent::SetEnergyNum(const PbProtocol::ActorSkillData& data) {
    const Slot slot = GetESkillSlotTypeById(data.skillId);
    SetEnergyNum(data.curEnergyValue, slot);
    SetUseCnt(data.curUseCnt, slot);
}

void SkillComponent::SetUseCnt(int32_t count, Slot slot) {
    Skill& skill = Edit(slot);
    if (!skill.hasUses || skill.uses != count) isCanUseCntChange = true;
    skill.hasUses = true;
    skill.uses = count;
}

void SkillComponent::SetSkillLockState(bool locked, Slot slot) {
    Edit(slot).locked = locked;
    isSkillLockStateChange = true;
}

void SkillComponent::SetSkilLockStateAll(bool locked) {
    SetSkillLockState(locked, PbProtocol::ESkillSlotType_Weapon);
    SetSkillLockState(locked, PbProtocol::ESkillSlotType_Expendable);
}

REGISTER_ENTITY_COMPONENT(SkillComponent)

}  // namespace Quillory
