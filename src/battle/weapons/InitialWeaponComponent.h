#pragma once

#include <map>
#include <vector>

#include "battle/actors/model/ModelLooks.h"
#include "ecs/world/BattleCallbacks.h"
#include "engine/content/AssetRef.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class EffectHandle;
template <class T>
class RecordList;

/// An actor's current weapon: its IDs, table rows, models and effects, and statistics of kills and damage. `SetData`
/// only records a weapon change; `InitialWeaponSystem` applies it.
class InitialWeaponComponent final : public IComponent, public IBattleCallbacks {
public:
    /// The weapon's materials, by the model's asset path.
    using Materials = std::map<std::string, std::vector<AssetRef<Material>>>;

    InitialWeaponComponent();
    ~InitialWeaponComponent() override;

    int32_t skinId = 0, level = 0, starLv = 0, skillId = 0;
    /// Stacking level of the weapon, as sent by the server. The HUD shows it.
    int32_t overLay = -1;
    /// The weapon's slot: a `PbProtocol::EPlayerUseWeaponFlag` from 0 to 3.
    int32_t currentFlag = 1;

    /// The weapon's table rows. Null until the first weapon is set.
    const PbProtocol::WeaponInfosData* weaponInfosData = nullptr;
    const PbProtocol::WeaponSkinData* weaponSkinData = nullptr;
    /// Optional table rows; null if the weapon has none.
    const PbProtocol::PVE2WeaponInfosData* pve2WeaponInfosData = nullptr;
    const PbProtocol::StarUpgradeInfosData* starUpgradeInfosData = nullptr;
    const PbProtocol::SkillInfosData* skillInfosData = nullptr;
    const PbProtocol::SkillInfosData* sub_skillInfosData = nullptr;

    /// `isWeaponChange`: a new weapon has to be applied in the next fixed step. `isOverLayChange`: the HUD has to be
    /// notified of the new `overLay` in the next fixed step.
    bool isWeaponChange = false, isOverLayChange = false;
    /// Whether the magazine is filled when the next weapon is equipped.
    bool bResetMagazine = true;
    /// Whether an action has faded out the weapon.
    bool isFadeState = false;

    /// Base damage in the monster mode, and factors for hits on the head and the body.
    int32_t pveMainWeaponAttackBase = 0;
    float pveDamageRatioHead = 0, pveDamageRatioBody = 0;
    /// Damage falloff in the monster mode, in percent. There is one entry for each `damageDecayInterval` metres of
    /// distance.
    std::vector<float> damageDecayList;
    float damageDecayInterval = 1;
    /// Key in the damage statistics for damage by the weapon itself, not by its skills.
    int32_t defaultWeaponId = 0;
    int32_t killCount = 0;

    /// Records a weapon change. If the skin's table rows are missing, logs an error and keeps the old weapon's rows.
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

    // The next functions return values from the weapon's table rows, or 0 if the row is missing.
    int32_t GetSkillID() const;
    int32_t GetSubskillID() const;
    int32_t GetWeaponSkinSkillActionId() const;
    int32_t GetWeaponSkinSubskillActionId() const;
    float GetReloadTriggerInterval() const;

    int32_t GetAttackBase() const { return pveMainWeaponAttackBase; }
    /// Returns the damage factor for a body part, a `PbProtocol::EActorPartType`.
    float GetPVEDamageRatio(int32_t part) const { return part == 1 ? pveDamageRatioHead : pveDamageRatioBody; }
    const std::vector<float>& GetDamageDecayList() const { return damageDecayList; }
    float GetDamageDecayInterval() const { return damageDecayInterval; }

    /// Adds a kill to the total for the victim's actor type.
    void AddKillInfo(int32_t actorType);
    const std::map<int32_t, int32_t>& GetKillInfos() const { return killInfos; }
    /// Adds damage to a source's total. `id` is the ID of the weapon skin, skill or buff that caused the damage.
    void AddSkillDamageStat(int32_t id, int32_t damage);
    const std::map<int32_t, int32_t>& GetAllDamageStat() const { return skillDamageStat; }
    /// Logs the damage per second of each source since the last call.
    void PrintSkillDPSStat(float elapsedTime);
    /// Replaces the damage totals with the server's. Skills that aren't in `list` keep their values.
    void SetTotalSkillDamageStat(const RecordList<PbProtocol::SkillDamageData>& list);
    int32_t GetSkillDamageStat(int32_t id) const;
    int32_t GetTotalDamage() const { return totalDamage; }

    // The next four functions register objects for `ClearModel`.
    void AddWeaponModel(const std::string& path, SceneObject& model) { weaponModel[path].push_back(&model); }
    void AddWeaponMaterial(const std::string& path, Material& material);
    void AddMuzzleModel(const std::string& path, SceneObject& effect);
    void SetWeaponTip(const std::string& path, SceneObject* effect);
    /// Restores the look of the weapon's models, and returns the models and effects to their pools.
    void ClearModel();

    const std::vector<Ref<SceneObject>>* GetWeaponModelList(const std::string& path) const;
    const Materials& GetWeaponMaterialDic() const { return weaponMaterial; }
    /// Returns the effect that shows which weapon another player carries in a battle royale. Null if there is none.
    SceneObject* WeaponTipGfx() const;

    /// Shows or hides the weapon. Hidden objects stay active, but are moved far away.
    void IsAppearModel(bool show);
    bool GetAppearModel() const { return curAppearModel; }
    /// Sets the rendering mode and alpha of the materials. Does nothing if they already have this mode.
    void SetMaterialRenderingMode(RenderingMode mode, float alpha);
    void RevertAlpha() { Fade(RenderingMode::Opaque, 1); }
    void ChangeModelLayer(bool isRay, int32_t layer);

    void Reactivate(Entity&) override;
    void InternalDestroy() override { ClearModel(); }
    void OnGameOver(GameEntity&) override;

private:
    /// Stores the table rows of a new weapon, and the values for the monster mode.
    void SetRows(const PbProtocol::WeaponSkinData& skin, const PbProtocol::WeaponInfosData& weapon);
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
