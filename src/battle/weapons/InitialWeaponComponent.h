#pragma once

#include <map>
#include <vector>

#include "battle/actors/model/ModelLooks.h"
#include "ecs/world/BattleTurns.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

template <class T>
class RecordList;

/// The weapon that an actor holds.
class InitialWeaponComponent final : public IComponent, public IBattleTurns {
public:
    /// The weapon's rows, which the tables own; none before the first weapon.
    const PbProtocol::WeaponInfosData* weaponInfosData = nullptr;
    const PbProtocol::WeaponSkinData* weaponSkinData = nullptr;
    int32_t skinId = 0, level = 0, starLv = 0;
    /// How often he has picked it up.
    int32_t overLay = -1;

    /// Of the monster mode. The decay is in per cent, an entry for each interval of metres.
    int32_t pveMainWeaponAttackBase = 0;
    float pveDamageRatioHead = 0, pveDamageRatioBody = 0;
    std::vector<float> damageDecayList;
    float damageDecayInterval = 1;
    /// Under which the weapon's own damage is counted.
    int32_t defaultWeaponId = 0;
    int32_t killCount = 0;

    const PbProtocol::WeaponInfosData* GetWeaponInfosData() const { return weaponInfosData; }
    const PbProtocol::WeaponSkinData* GetWeaponSkinData() const { return weaponSkinData; }
    int32_t GetSkinId() const { return skinId; }
    int32_t GetLevel() const { return level; }
    int32_t GetStarLv() const { return starLv; }
    int32_t GetAttackBase() const { return pveMainWeaponAttackBase; }
    /// Of a `PbProtocol::EActorPartType`.
    float GetPVEDamageRatio(int32_t part) const { return part == 1 ? pveDamageRatioHead : pveDamageRatioBody; }
    const std::vector<float>& GetDamageDecayList() const { return damageDecayList; }
    float GetDamageDecayInterval() const { return damageDecayInterval; }

    /// Kills by the victim's actor type, and damage by its source.
    void AddKillInfo(int32_t actorType);
    const std::map<int32_t, int32_t>& GetKillInfos() const { return killInfos; }
    void AddSkillDamageStat(int32_t id, int32_t damage);
    const std::map<int32_t, int32_t>& GetAllDamageStat() const { return skillDamageStat; }
    /// What the server counts.
    void SetTotalSkillDamageStat(const RecordList<PbProtocol::SkillDamageData>& list);

    /// A fade has made its materials transparent.
    bool isFadeState = false;

    void SetData(const PbProtocol::ActorEquipWeaponData& data);
    /// 0 without a weapon.
    int32_t GetSkillID() const;
    int32_t GetSubskillID() const;
    int32_t GetWeaponSkinSkillActionId() const;
    int32_t GetWeaponSkinSubskillActionId() const;

    void IsAppearModel(bool show);
    void SetMaterialRenderingMode(Util::RenderingMode mode, float alpha);
    void RevertAlpha();

    void OnGameOver(GameEntity&) override;

private:
    std::map<int32_t, int32_t> killInfos, skillDamageStat;
};

}  // namespace Quillory
