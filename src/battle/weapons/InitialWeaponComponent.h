#pragma once

#include <map>
#include <vector>

#include "battle/actors/model/ModelLooks.h"
#include "ecs/world/BattleTurns.h"
#include "engine/content/AssetRef.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class EffectHandle;
template <class T>
class RecordList;

/// The weapon that an actor holds: its ids and rows, its objects, and what he has done with it. `SetData` only records
/// a change; the `InitialWeaponSystem` applies it.
class InitialWeaponComponent final : public IComponent, public IBattleTurns {
public:
    /// The weapon's materials, by the asset paths of its models.
    using Materials = std::map<std::string, std::vector<AssetRef<Material>>>;

    InitialWeaponComponent();
    ~InitialWeaponComponent() override;

    int32_t skinId = 0, level = 0, starLv = 0, skillId = 0;
    /// How often the actor has picked the weapon up.
    int32_t overLay = -1;
    /// The slot of the weapon, a `PbProtocol::EPlayerUseWeaponFlag`, 0 to 3.
    int32_t currentFlag = 1;

    /// The rows, which the tables own; none before the first weapon.
    const PbProtocol::WeaponInfosData* weaponInfosData = nullptr;
    const PbProtocol::WeaponSkinData* weaponSkinData = nullptr;
    /// Further rows of the weapon, of which each may be none.
    const PbProtocol::PVE2WeaponInfosData* pve2WeaponInfosData = nullptr;
    const PbProtocol::StarUpgradeInfosData* starUpgradeInfosData = nullptr;
    const PbProtocol::SkillInfosData* skillInfosData = nullptr;
    const PbProtocol::SkillInfosData* sub_skillInfosData = nullptr;

    /// Changes that the next fixed step applies, and tells the HUD of.
    bool isWeaponChange = false, isOverLayChange = false;
    /// Whether the next equip fills the magazine.
    bool bResetMagazine = true;
    /// Whether a fade has made the weapon's materials transparent.
    bool isFadeState = false;

    /// The damage in the monster mode. The decay is in per cent, an entry for each interval of metres.
    int32_t pveMainWeaponAttackBase = 0;
    float pveDamageRatioHead = 0, pveDamageRatioBody = 0;
    std::vector<float> damageDecayList;
    float damageDecayInterval = 1;
    /// The id under which the weapon's own damage is counted.
    int32_t defaultWeaponId = 0;
    int32_t killCount = 0;

    /// Takes another weapon. A skin without its rows is an error line, and the actor keeps the weapon that he has.
    void SetData(const PbProtocol::ActorEquipWeaponData& data);
    bool GetIsWeaponChange() const { return isWeaponChange; }
    void SetIsWeaponChange(bool changed) { isWeaponChange = changed; }

    int32_t GetSkinId() const { return skinId; }
    int32_t GetLevel() const { return level; }
    int32_t GetStarLv() const { return starLv; }
    int32_t GetFlag() const { return currentFlag; }
    const PbProtocol::WeaponInfosData* GetWeaponInfosData() const { return weaponInfosData; }
    const PbProtocol::WeaponSkinData* GetWeaponSkinData() const { return weaponSkinData; }
    const PbProtocol::PVE2WeaponInfosData* GetPve2WeaponInfosData() const { return pve2WeaponInfosData; }
    const PbProtocol::StarUpgradeInfosData* GetStarUpgradeInfosData() const { return starUpgradeInfosData; }

    /// Ids and times of the weapon's skills; 0 without the row.
    int32_t GetSkillID() const;
    int32_t GetSubskillID() const;
    int32_t GetWeaponSkinSkillActionId() const;
    int32_t GetWeaponSkinSubskillActionId() const;
    float GetReloadTriggerInterval() const;

    int32_t GetAttackBase() const { return pveMainWeaponAttackBase; }
    /// The damage ratio of a `PbProtocol::EActorPartType`.
    float GetPVEDamageRatio(int32_t part) const { return part == 1 ? pveDamageRatioHead : pveDamageRatioBody; }
    const std::vector<float>& GetDamageDecayList() const { return damageDecayList; }
    float GetDamageDecayInterval() const { return damageDecayInterval; }

    /// Kills by the victim's actor type, and damage by its source.
    void AddKillInfo(int32_t actorType);
    const std::map<int32_t, int32_t>& GetKillInfos() const { return killInfos; }
    void AddSkillDamageStat(int32_t id, int32_t damage);
    const std::map<int32_t, int32_t>& GetAllDamageStat() const { return skillDamageStat; }
    /// Logs each source's damage a second since the last time.
    void PrintSkillDPSStat(float elapsedTime);
    /// Takes over what the server counts. Skills that the list lacks keep their values.
    void SetTotalSkillDamageStat(const RecordList<PbProtocol::SkillDamageData>& list);
    int32_t GetSkillDamageStat(int32_t id) const;
    int32_t GetTotalDamage() const { return totalDamage; }

    /// These four note what `ClearModel` gives back: models to their pools, effects to their manager.
    void AddWeaponModel(const std::string& path, SceneObject& model) { weaponModel[path].push_back(&model); }
    void AddWeaponMaterial(const std::string& path, Material& material);
    void AddMuzzleModel(const std::string& path, SceneObject& effect);
    void SetWeaponTip(const std::string& path, SceneObject* effect);
    void ClearModel();

    const std::vector<Ref<SceneObject>>* GetWeaponModelList(const std::string& path) const;
    const Materials& GetWeaponMaterialDic() const { return weaponMaterial; }
    /// The effect above another player in a battle royale.
    SceneObject* WeaponTipGfx() const;

    /// Shows or hides the model. Hidden objects stay active, far off.
    void IsAppearModel(bool show);
    bool GetAppearModel() const { return curAppearModel; }
    /// Sets how the materials are drawn; does nothing when that is the mode already.
    void SetMaterialRenderingMode(RenderingMode mode, float alpha);
    void RevertAlpha() { Fade(RenderingMode::Opaque, 1); }
    void ChangeModelLayer(bool isRay, int32_t layer);

    void Reactivate(Entity&) override;
    void InternalDestroy() override { ClearModel(); }
    void OnGameOver(GameEntity&) override;

private:
    void TakeRows(const PbProtocol::WeaponSkinData& skin, const PbProtocol::WeaponInfosData& weapon);
    void Fade(RenderingMode mode, float alpha);

    std::map<int32_t, int32_t> killInfos, skillDamageStat, totalSkillDamage;
    std::map<int32_t, float> skillDPSDict;
    int32_t totalDamage = 0;

    std::map<std::string, std::vector<Ref<SceneObject>>> weaponModel;
    Materials weaponMaterial;
    std::vector<EffectHandle> muzzleModel;
    std::unique_ptr<EffectHandle> mTip;
    RenderingMode kRenderingMode = RenderingMode::Opaque;
    bool curAppearModel = true;
};

}  // namespace Quillory
