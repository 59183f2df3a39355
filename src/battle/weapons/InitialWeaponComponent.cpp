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

void InitialWeaponComponent::SetData(const PbProtocol::ActorEquipWeaponData&) {
    NotBuiltYet("InitialWeaponComponent::SetData");
}

int32_t InitialWeaponComponent::GetSkillID() const {
    NotBuiltYet("InitialWeaponComponent::GetSkillID");
    return 0;
}

int32_t InitialWeaponComponent::GetSubskillID() const {
    NotBuiltYet("InitialWeaponComponent::GetSubskillID");
    return 0;
}

int32_t InitialWeaponComponent::GetWeaponSkinSkillActionId() const {
    NotBuiltYet("InitialWeaponComponent::GetWeaponSkinSkillActionId");
    return 0;
}

int32_t InitialWeaponComponent::GetWeaponSkinSubskillActionId() const {
    NotBuiltYet("InitialWeaponComponent::GetWeaponSkinSubskillActionId");
    return 0;
}

void InitialWeaponComponent::IsAppearModel(bool) {
    NotBuiltYet("InitialWeaponComponent::IsAppearModel");
}

void InitialWeaponComponent::SetMaterialRenderingMode(Util::RenderingMode, float) {
    NotBuiltYet("InitialWeaponComponent::SetMaterialRenderingMode");
}

void InitialWeaponComponent::RevertAlpha() {
    NotBuiltYet("InitialWeaponComponent::RevertAlpha");
}

REGISTER_ENTITY_COMPONENT(InitialWeaponComponent)

}  // namespace Quillory
