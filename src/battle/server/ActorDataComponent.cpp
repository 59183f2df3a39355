#include "battle/server/ActorDataComponent.h"

#include <algorithm>

#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::LocalServer {

using namespace PbProtocol;

void ActorDataComponent::Init(int32_t weaponSkin) {
    const WeaponSkinData* skin = Tables().GetWeaponSkinDataByID(weaponSkin);
    const WeaponInfosData* weapon = skin ? Tables().GetWeaponInfosDataByID(skin->weaponDataId) : nullptr;
    if (!weapon) return;
    AddProperties(*weapon);
    skillId = weapon->skill;
    skillInfosData = Tables().GetSkillInfosDataByID(skillId);
    if (skillInfosData) curEnergyValue = skillInfosData->need_energyvalue;
}

void ActorDataComponent::AddProperties(const WeaponInfosData& weapon) {
    // Some columns contain a list with one value per level. This server ignores the level: it always uses the second
    // entry for health and jumps, and the first one for damage.
    constexpr size_t kFirstLevel = 0, kSecondLevel = 1;
    // If the list is too short, uses its last value.
    const auto addFromList = [&](int32_t type, const Optional<vecint>& list, size_t index, double scale) {
        const std::span<const int32_t> values = ValuesOf(list);
        if (index >= values.size()) {
            Debug::LogError("Local server: weapon {0} has too few values for property {1}", weapon.tblId, type);
        }
        if (!values.empty()) AddProperty(type, ToInt(values[std::min(index, values.size() - 1)] * scale));
    };

    // Health is in whole points, all other values are in thousandths. Integers are multiplied by 1000.0, because a
    // product of integers could overflow.
    addFromList(PROPERTY_DATA_TYPE_HP, weapon.basic_hp, kSecondLevel, 1);
    AddProperty(PROPERTY_DATA_TYPE_SPEED, ToInt(weapon.brisk_speed * 1000));
    AddProperty(PROPERTY_DATA_TYPE_RELOAD_SPEED, ToInt(weapon.reload * 1000));
    AddProperty(PROPERTY_DATA_TYPE_MAGAZINE, ToInt(weapon.magazine * 1000.0));
    AddProperty(PROPERTY_DATA_TYPE_FIRING, ToInt(weapon.fire_rate * 1000));
    AddProperty(PROPERTY_DATA_TYPE_CHARGE, ToInt(weapon.charge_time_max * 1000));
    addFromList(PROPERTY_DATA_TYPE_HEAD_DMG, weapon.head_damage, kFirstLevel, 1000);
    addFromList(PROPERTY_DATA_TYPE_LIMB_DMG, weapon.limb_damage, kFirstLevel, 1000);
    AddProperty(PROPERTY_DATA_TYPE_SHOOT_RANGE, ToInt(weapon.shoot_range * 1000.0));
    addFromList(PROPERTY_DATA_TYPE_JUMP, weapon.jump_value, kSecondLevel, 1000);
}

void ActorDataComponent::Serialize(ActorInfo& actorInfo) const {
    for (const Property& property : mProperties) {
        actorInfo.propertyData.Add({.propertyType = property.type, .now = property.now, .maxValue = property.max});
        actorInfo.parseType |= EActorInfoParseType_Property;
    }
    actorInfo.actorStatus.Make().status = Status;
    actorInfo.parseType |= EActorInfoParseType_Status;

    // Only characters have weapons and skills.
    if (actorInfo.actorBaseData->actorType != EActorType_Role) return;
    actorInfo.agentData.Make().controlId = controlId;
    actorInfo.equipData.Make() = {.weaponSkinId = weaponSkinId,
                                  .weaponFlag = EPlayerUseWeaponFlag_Main,
                                  .weaponLevel = weaponLevel,
                                  .skillId = skillId};
    actorInfo.skillInfos.Add({.skillId = skillId, .curEnergyValue = curEnergyValue});
    // The record contains no skin. Together with the flag for the skin, this makes the client use the default skin.
    actorInfo.parseType |=
        EActorInfoParseType_AI | EActorInfoParseType_Equip | EActorInfoParseType_Skin | EActorInfoParseType_Skill;
}

int32_t ActorDataComponent::ModifyProperty(int32_t type, int32_t change) {
    const auto found = std::ranges::find(mProperties, type, &Property::type);
    if (found == mProperties.end()) return 0;
    found->now = ToInt(static_cast<double>(found->now) + change);
    return found->now;
}

int32_t ActorDataComponent::GetProperty(int32_t type, bool current) const {
    const auto found = std::ranges::find(mProperties, type, &Property::type);
    if (found == mProperties.end()) return 0;
    return current ? found->now : found->max;
}

REGISTER_ENTITY_COMPONENT(ActorDataComponent)

}  // namespace Quillory::LocalServer
