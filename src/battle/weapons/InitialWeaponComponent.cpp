#include "battle/weapons/InitialWeaponComponent.h"

#include "assets/pools/AssetPool.h"
#include "battle/BattleHelpers.h"
#include "battle/UtilState.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/model/XRayList.h"
#include "battle/combat/buffs/BuffParams.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "engine/render/Renderer.h"
#include "engine/render/materials/Material.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

int32_t CheckedWeaponFlag(int32_t flag) {
    if (flag >= 0 && flag < PbProtocol::EPlayerUseWeaponFlag_End) return flag;
    Debug::LogError("Invalid weapon flag: {0}", flag);
    return PbProtocol::EPlayerUseWeaponFlag_Main;
}

}  // namespace

InitialWeaponComponent::InitialWeaponComponent() = default;
InitialWeaponComponent::~InitialWeaponComponent() = default;

void InitialWeaponComponent::Reactivate(Entity&) {
    auto* tables = Manager::Get<ProfileManager>();
    const auto* row = tables ? tables->GetPVE2GameConfigDataByName("default_weapon_skill") : nullptr;
    defaultWeaponId = row ? row->valueInt : 0;
}

void InitialWeaponComponent::SetData(const PbProtocol::ActorEquipWeaponData& data) {
    // `overLay` is the weapon's stacking level. The HUD shows it together with the weapon's skin, so it has to be
    // notified if either of them changes.
    if (overLay != data.overLay) isOverLayChange = true;
    overLay = data.overLay;
    level = data.weaponLevel;
    starLv = data.weaponStarLv;
    currentFlag = CheckedWeaponFlag(data.weaponFlag);
    if (skinId == data.weaponSkinId) return;

    skinId = data.weaponSkinId;
    skillId = data.skillId;
    pveMainWeaponAttackBase = data.attackBase;
    isOverLayChange = true;
    const auto* skin = Tables().GetWeaponSkinDataByID(skinId);
    const auto* weapon = skin ? Tables().GetWeaponInfosDataByID(skin->weaponDataId) : nullptr;
    if (!weapon) return Debug::LogError("Weapon skin {0} has no {1} row", skinId, skin ? "weapon" : "skin");

    SetRows(*skin, *weapon);
    isWeaponChange = true;
    // The new models are visible, even if an action has hidden the old ones.
    curAppearModel = true;
    if (GetEntity()->isLocalPlayer()) OperatorControllerNew::Instance().autoFireDelay = weapon->autofire_delay;
}

/// Sets the values that only the monster mode uses.
static void SetMonsterModeValues(InitialWeaponComponent& weapon, const PbProtocol::PVE2WeaponInfosData& row) {
    // The damage decreases with the distance: there is one rate for each `damageDecayInterval` metres.
    const auto rates = ValuesOf(row.pve_damageDecay_rate);
    weapon.damageDecayList.assign(rates.begin(), rates.end());
    weapon.damageDecayInterval = row.pve_damgeDecay_distance_interval;
    weapon.pveDamageRatioHead = row.pve_bullet_head_damage_ratio;
    weapon.pveDamageRatioBody = row.pve_bullet_body_damage_ratio;
}

void InitialWeaponComponent::SetRows(const PbProtocol::WeaponSkinData& skin,
                                     const PbProtocol::WeaponInfosData& weapon) {
    ProfileManager& tables = Tables();
    weaponSkinData = &skin;
    weaponInfosData = &weapon;
    starUpgradeInfosData = tables.GetStarUpgradeInfosDataByID(weapon.tblId);
    // `SetData` has already set `skillId` to the skill of the new weapon.
    skillInfosData = tables.GetSkillInfosDataByID(skillId);
    // The second skill of a weapon is only available outside a battle royale.
    const int32_t mode = GameModelId();
    if (mode != PbProtocol::EGameModeType_BattleRoyale && mode != PbProtocol::EGameModeType_BattleRoyaleMulti)
        sub_skillInfosData = tables.GetSkillInfosDataByID(weapon.skill_sub);

    pve2WeaponInfosData = tables.GetPVE2WeaponInfosDataByID(weapon.tblId);
    if (pve2WeaponInfosData) SetMonsterModeValues(*this, *pve2WeaponInfosData);
}

int32_t InitialWeaponComponent::GetSkillID() const {
    return weaponInfosData ? weaponInfosData->skill : 0;
}

int32_t InitialWeaponComponent::GetSubskillID() const {
    return weaponInfosData ? weaponInfosData->skill_sub : 0;
}

int32_t InitialWeaponComponent::GetWeaponSkinSkillActionId() const {
    return skillInfosData ? skillInfosData->skill_actionid : 0;
}

int32_t InitialWeaponComponent::GetWeaponSkinSubskillActionId() const {
    return sub_skillInfosData ? sub_skillInfosData->skill_actionid : 0;
}

float InitialWeaponComponent::GetReloadTriggerInterval() const {
    return weaponInfosData ? weaponInfosData->reload_triger_interval : 0;
}

void InitialWeaponComponent::AddKillInfo(int32_t actorType) {
    ++killCount;
    ++killInfos[actorType];
}

void InitialWeaponComponent::AddSkillDamageStat(int32_t id, int32_t damage) {
    // Damage by the weapon itself is counted under `defaultWeaponId`, whichever weapon it is, and damage by a buff
    // under its `damage_resource`. If that ID is 0, or the damage comes from a skill, it is counted under `id`.
    int32_t source = 0;
    const PbProtocol::BuffInfosData* buff = BuffRow(id);
    if (id == skinId) source = defaultWeaponId;
    else if (buff) source = buff->damage_resource;
    if (source == 0) source = id;

    int32_t& total = skillDamageStat[source];
    total = ToInt(static_cast<double>(total) + damage);
    // `PrintSkillDPSStat` divides this by the elapsed time, and starts again at 0.
    skillDPSDict[source] += static_cast<float>(damage);
}

void InitialWeaponComponent::PrintSkillDPSStat(float elapsedTime) {
    for (const auto& [id, damage] : skillDPSDict) Debug::Log("DPS {0}: {1:F1}", id, damage / elapsedTime);
    skillDPSDict.clear();
}

void InitialWeaponComponent::SetTotalSkillDamageStat(const RecordList<PbProtocol::SkillDamageData>& list) {
    double sum = 0;
    for (const PbProtocol::SkillDamageData& entry : list) {
        totalSkillDamage[entry.skillId] = entry.damage;
        sum += entry.damage;
    }
    SharedWithScripts().totalDamage = totalDamage = ToInt(sum);
}

int32_t InitialWeaponComponent::GetSkillDamageStat(int32_t id) const {
    const auto found = totalSkillDamage.find(id);
    return found == totalSkillDamage.end() ? 0 : found->second;
}

void InitialWeaponComponent::AddWeaponMaterial(const std::string& path, Material& material) {
    weaponMaterial[path].emplace_back(&material);
}

void InitialWeaponComponent::AddMuzzleModel(const std::string& path, SceneObject& effect) {
    muzzleModel.emplace_back(path, &effect);
}

void InitialWeaponComponent::SetWeaponTip(const std::string& path, SceneObject* effect) {
    if (mTip) mTip->Remove();
    mTip = effect ? std::make_unique<EffectHandle>(path, effect) : nullptr;
}

SceneObject* InitialWeaponComponent::WeaponTipGfx() const {
    return mTip ? mTip->Get() : nullptr;
}

const std::vector<Ref<SceneObject>>* InitialWeaponComponent::GetWeaponModelList(const std::string& path) const {
    const auto found = weaponModel.find(path);
    return found == weaponModel.end() ? nullptr : &found->second;
}

void InitialWeaponComponent::ClearModel() {
    try {
        // Revert a fade explicitly: fade actions don't update `kRenderingMode`, so `SetMaterialRenderingMode` would
        // assume that the materials are still opaque, and the pooled models would stay invisible.
        if (isFadeState) RevertAlpha();
        SetMaterialRenderingMode(RenderingMode::Opaque, 1);
        weaponMaterial.clear();
        // Remove the muzzle flashes first, because they are children of the models.
        for (EffectHandle& flash : muzzleModel) {
            if (SceneObject* object = flash.Get()) object->GetTransform().SetParent(nullptr);
            flash.Remove();
        }
        muzzleModel.clear();
        for (const auto& [path, models] : weaponModel) {
            for (const Ref<SceneObject>& model : models) {
                if (!model) continue;
                model->GetTransform().SetParent(nullptr);
                DeallocatedGameObject(path, model.Get());
            }
        }
        weaponModel.clear();
        // Remove the effect that shows which weapon another player carries.
        SetWeaponTip({}, nullptr);
    } catch (const std::exception&) {
        // The lists still contain what wasn't removed, so the next call removes it.
        Debug::LogError("ClearModel Error");
    }
}

void InitialWeaponComponent::IsAppearModel(bool show) {
    const Vector3 position = show ? Vector3() : AssetPool::OutScreenPosition;
    const auto move = [&position](SceneObject* object) {
        if (object) object->GetTransform().SetLocalPosition(position);
    };
    for (const auto& [path, models] : weaponModel) {
        for (const Ref<SceneObject>& model : models) move(model.Get());
    }
    for (const EffectHandle& flash : muzzleModel) move(flash.Get());
    curAppearModel = show;
}

void InitialWeaponComponent::SetMaterialRenderingMode(RenderingMode mode, float alpha) {
    if (mode != kRenderingMode) Fade(mode, alpha);
}

void InitialWeaponComponent::Fade(RenderingMode mode, float alpha) {
    kRenderingMode = mode;
    for (const auto& [path, materials] : weaponMaterial) {
        for (const AssetRef<Material>& material : materials) FadeMaterial(material.Get(), mode, alpha);
    }
}

void InitialWeaponComponent::ChangeModelLayer(bool isRay, int32_t layer) {
    const auto updateXRayList = isRay ? AddRenderToXRayList : RemoveRenderFromXRayList;
    for (const auto& [path, models] : weaponModel) {
        for (const Ref<SceneObject>& model : models) {
            if (!model) continue;
            if (auto* renderer = model->GetComponent<Renderer>()) updateXRayList(*GetEntity(), *renderer);
            model->SetLayer(layer);
        }
    }
}

void InitialWeaponComponent::OnGameOver(GameEntity&) {
    IsAppearModel(false);
    RevertAlpha();
    ResetComponent(*this);
}

REGISTER_ENTITY_COMPONENT(InitialWeaponComponent)

}  // namespace Quillory
