#include "battle/weapons/InitialWeaponComponent.h"

#include "battle/combat/buffs/BuffParams.h"
#include "engine/base/NotBuiltYet.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

void InitialWeaponComponent::AddKillInfo(int32_t actorType) {
    ++killCount;
    ++killInfos[actorType];
}

void InitialWeaponComponent::AddSkillDamageStat(int32_t id, int32_t damage) {
    const PbProtocol::BuffInfosData* buff = BuffRow(id);
    const int32_t source = id == skinId ? defaultWeaponId : buff ? buff->damage_resource : 0;
    int32_t& total = skillDamageStat[source != 0 ? source : id];
    total = ToInt(static_cast<double>(total) + damage);
}

void InitialWeaponComponent::SetTotalSkillDamageStat(const RecordList<PbProtocol::SkillDamageData>&) {
    NotBuiltYet("InitialWeaponComponent::SetTotalSkillDamageStat");
}

void InitialWeaponComponent::OnGameOver(GameEntity&) {
    NotBuiltYet("InitialWeaponComponent::OnGameOver");
}

REGISTER_ENTITY_COMPONENT(InitialWeaponComponent)

}  // namespace Quillory
