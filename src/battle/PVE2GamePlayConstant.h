#pragma once

#include <array>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Color.h"

namespace Quillory {

class Material;

/// The tuning, the ranges of ids and the few counters of the monster mode: `PVE2GamePlayConstant::Get().RUN_DISTANCE`.
/// No battle resets them. Lengths are in metres, times in seconds.
struct PVE2GamePlayConstant {
    static PVE2GamePlayConstant& Get();

    static constexpr int32_t MILLI_ENLARGE = 1000;
    /// Divides the tables' per cents and centimetres.
    static constexpr float FLOAT_ENLARGE = 100;
    /// Divides an actor's stored property: this value stands for 1.
    static constexpr float FLOAT_ENLARGE_10000 = 10000;
    /// A spawn group's id is its wave's resource times this, and a running count.
    static constexpr int32_t SPAWNID_ENLARGE = 100000;

    static constexpr const char* MeshAnimIdle_1 = "Idle1";
    static constexpr const char* MeshAnimWalk_1 = "Walk1";
    static constexpr const char* MeshAnimRun_1 = "Run1";
    static constexpr const char* MeshAnimHurt_1 = "Hurt1";
    static constexpr const char* MeshAnimDead_1 = "Dead1";
    static constexpr const char* MeshAnimAttack_1 = "Atk1";
    static constexpr const char* MeshAnimFall_1 = "Falling";
    static constexpr const char* MeshAnimFallEnd_1 = "FallingDown";
    static constexpr const char* MeshAnimLyingLoop_1 = "FallingDownLoop";
    static constexpr const char* MeshAnimGetUp_1 = "GetUp1";

    /// Ranges of ids, without their end.
    static constexpr int32_t WepaonPassiveSkillIdStart = 400001, WepaonPassiveSkillIdEnd = 500000;
    static constexpr int32_t SkillIDStart = 550000, SkillIDEnd = 570000;
    static constexpr int32_t SceneItemSkillIDStart = 650000, SceneItemSkillIDEnd = 660000;
    static constexpr int32_t BuffIDStart = 750000, BuffIDEnd = 760000;
    /// Ranges of the waves' resources, with their end.
    static constexpr int32_t MonsterNormalSpawnIdStart = 1, MonsterNormalSpawnIdEnd = 10000;
    static constexpr int32_t EliteMonsterSpawnIdStart = 10001, EliteMonsterSpawnIdEnd = 15000;
    static constexpr int32_t BossSpawnIdStart = 15001;
    static constexpr int32_t MonsterBoidSpawnIdStart = 20001, MonsterBoidSpawnIdEnd = 30000;
    /// The id of the coins on the lucky wheel.
    static constexpr int32_t CoinSkillId = 850141;

    static constexpr const char* DamageTextResPath = "Prefab/UI/Ingame/DamageNumTextPVE";
    static constexpr const char* DamageTextResPathPlayer = "Prefab/UI/Ingame/DamageNumTextPlayerPVE";

#define CROWD_MONSTER_COMPONENTS                                                                          \
    IndexOf<IdComponent>, IndexOf<EntitySurvivalComponent>, IndexOf<MeshAnimatorComponent>,               \
        IndexOf<TransformComponent>, IndexOf<ForwardComponent>, IndexOf<RenderTransformComponent>,        \
        IndexOf<StateComponent>, IndexOf<TagCanBeHurtComponent>, IndexOf<ActionV2Component>,              \
        IndexOf<VelocityComponent>, IndexOf<BuffComponent>, IndexOf<TagMonsterTypeComponent>,             \
        IndexOf<ActorDataComponent>, IndexOf<ChangeSkinComponent>, IndexOf<SpecilContainerComponent>,     \
        IndexOf<AIMassAgentComponent>, IndexOf<LocalControlComponent>, IndexOf<LocalDamageInfoComponent>, \
        IndexOf<RagdollComponent>
    /// What a crowd monster consists of, and that with what it gets while it falls.
    static constexpr int MonsterEntityComponentIndices[] = {CROWD_MONSTER_COMPONENTS};
    static constexpr int MonsterEntityComponentPreloadIndices[] = {CROWD_MONSTER_COMPONENTS, IndexOf<ParabolaComponent>,
                                                                   IndexOf<PVE2MonsterFallingComponent>};
#undef CROWD_MONSTER_COMPONENTS

    /// A crowd monster runs between these two distances from the player, and else walks.
    float ATK_DISTANCE = 2;
    float RUN_DISTANCE = 10;
    float RUN_SPEED_SCALE = 1.5f;
    float WALK_SPEED_SCALE = 1;
    float PlayerNavMeshSearchRadius = 2;
    float MonsterRePathMaxTime = 0.5f;
    bool EnableAgentLocalAvoidance = true;
    float LocalAvoidanceStartDistance = 50;
    float CheckAvoidDistance = 2;
    /// The least height in metres at which missiles aim.
    float MinAgentHeight = 0.4f;
    /// Whether a job of the crowd's following has not been completed yet.
    bool IsAgentFollowSystemInFlight = false;

    float BatchSendExpTimeInterval = 0.2f;
    /// The most items of experience that fly to the player when he picks up the whole map.
    int32_t BatchPickExpItemMax = 200;

    /// The most monsters made in one fixed step, and that at the lowest quality.
    int32_t MaxSpawnPerTick = 15;
    int32_t MaxSpawnPerTickLow = 8;
    float MonsterBornDelayTime = 0.6f;
    float MonsterBornNavMeshSearchRadius = 10;
    /// Metres at which probes for the ground start: above a point, a spent bullet, and a monster that may fall.
    float MonsterBornHeightSearchOffset = 2;
    float MonsterNormalHeightOffset = 0.3f;
    float MonsterFallHeightDetectOffset = 2.3f;
    float MonsterFallHeight = 1.5f;
    float MonsterFallRadiusCheck = 0.1f;
    float MonsterFallMass = 4;
    float MonsterFallForce = 10;
    float MonsterFallMaxTime = 5;
    float MonsterPunchBackTime = 0.5f;
    int32_t MonsterHitEffectFrameCount = 2;
    /// The asset path of the effect at a monster's death; empty for none.
    std::string MonsterDeathBatchEffectPath;
    float MeshAnimLyingLoopTime = 0.5f;
    int32_t BossBattleWarningTimeSec = 30;

    /// The colours of damage numbers, by the level of `GetDamageTextColor`.
    std::vector<Color32> DamageNumColors;
    int32_t DamageNumPerFrame = 10;
    std::set<int32_t> ServerDamageNumSkillList;
    float SyncSkillDamageTime = 1;
    /// The least damage to the player, as a share of his full health.
    float DamageReductionLowestLimitationPer = 0.02f;
    int32_t MaxSkillLevel = 5;

    bool MonsterUseShaderAnimator = true;
    /// Whether `MonsterUseShaderAnimator` stays as it is, whatever the quality.
    bool ShaderAnimatorFlagControl = false;
    std::shared_ptr<Material> DeadMaterialMeshAnimator;
    std::shared_ptr<Material> DeadMaterialShaderAnimator;
    /// The most ragdolls at once for each quality, the lowest first.
    std::array<int32_t, 4> MaxActiveRagdoll{1, 1, 1, 1};
    int32_t MaxActivePuppet = 10;
    int32_t CurrentActivePuppet = 0;

    uint64_t LocalEntityIndex = 100000;

    /// Reads the values at the start of each battle. What the tables lack stays as it is.
    static void InitFromGameConfig();

    static bool IsNormalSpawnGroupId(int32_t id) {
        return id >= MonsterNormalSpawnIdStart && id <= MonsterNormalSpawnIdEnd;
    }
    static bool IsBoidSpawnGroupId(int32_t id) { return id >= MonsterBoidSpawnIdStart && id <= MonsterBoidSpawnIdEnd; }
    /// Whether this client made the entity, and not the server.
    static bool IsLocalEntity(uint64_t index) { return index > 99999; }
    static uint64_t GetLocalEntityIndex() { return Get().LocalEntityIndex++; }

    /// Whether an id is a skill, or a skill's item, of the monster mode, by the table of passive skills.
    static bool IsPVESkillId(int32_t skillId);
    static bool IsPVESkillItemId(int32_t skillId);
    static bool IsBuffId(int32_t skillId) { return skillId >= BuffIDStart && skillId < BuffIDEnd; }
    static bool NeedShowServerDamageNum(int32_t skillId);
    static void AddServerDamageNumList(int32_t skillId) { Get().ServerDamageNumSkillList.insert(skillId); }
    static bool NeedNotifySkillDamage(int32_t skillId);
    /// The level of a damage number's colour, 1 to 4.
    static int32_t GetDamageTextColor(int32_t attackBase, int32_t damage);

    static int32_t GetMaxRagdollCount();
    /// Takes a place for a ragdoll, if one is free. One more than `MaxActivePuppet` can be out.
    static bool GetRagdollActiveToken();
    static void ReturnRagdollToken();
    static std::shared_ptr<Material> GetDeadMaterial();
    static bool IsVertexTextureFetchSupported() { return true; }
    /// The number ahead of the first blank of the version; else 0.
    static int32_t GetMajorGraphicsVersion(std::string_view deviceVersion);
};

}  // namespace Quillory
