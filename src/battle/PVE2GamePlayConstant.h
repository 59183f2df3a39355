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

/// Tuning values, ID ranges and counters of the monster mode. They aren't reset between battles. Lengths are in metres,
/// times in seconds.
struct PVE2GamePlayConstant {
    static PVE2GamePlayConstant& Get();

    static constexpr int32_t MILLI_ENLARGE = 1000;
    /// Divisor for table values in per cent or centimetres.
    static constexpr float FLOAT_ENLARGE = 100;
    /// Properties of actors are stored as integers, multiplied by this factor.
    static constexpr float FLOAT_ENLARGE_10000 = 10000;
    /// The ID of a spawn group is the resource ID of its wave, multiplied by this factor, plus a sequence number.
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

    /// Ranges of the IDs of skills, skill items and buffs. Each end is exclusive.
    static constexpr int32_t WepaonPassiveSkillIdStart = 400001, WepaonPassiveSkillIdEnd = 500000;
    static constexpr int32_t SkillIDStart = 550000, SkillIDEnd = 570000;
    static constexpr int32_t SceneItemSkillIDStart = 650000, SceneItemSkillIDEnd = 660000;
    static constexpr int32_t BuffIDStart = 750000, BuffIDEnd = 760000;
    /// The `resId` of a wave determines what it consists of: normal monsters, elites, a boss or a formation. Both
    /// ends of each range are inclusive.
    static constexpr int32_t MonsterNormalSpawnIdStart = 1, MonsterNormalSpawnIdEnd = 10000;
    static constexpr int32_t EliteMonsterSpawnIdStart = 10001, EliteMonsterSpawnIdEnd = 15000;
    static constexpr int32_t BossSpawnIdStart = 15001;
    static constexpr int32_t MonsterBoidSpawnIdStart = 20001, MonsterBoidSpawnIdEnd = 30000;
    /// Skill ID that represents a coin prize on the lucky wheel.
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
    /// Components of a crowd monster.
    static constexpr int MonsterEntityComponentIndices[] = {CROWD_MONSTER_COMPONENTS};
    /// Components to preload for a crowd monster, including those that it only has while falling.
    static constexpr int MonsterEntityComponentPreloadIndices[] = {CROWD_MONSTER_COMPONENTS, IndexOf<ParabolaComponent>,
                                                                   IndexOf<PVE2MonsterFallingComponent>};
#undef CROWD_MONSTER_COMPONENTS

    /// A crowd monster runs if its distance from the player is between `ATK_DISTANCE` and `RUN_DISTANCE`. Otherwise, it
    /// walks.
    float ATK_DISTANCE = 2;
    float RUN_DISTANCE = 10;
    float RUN_SPEED_SCALE = 1.5f;
    float WALK_SPEED_SCALE = 1;
    float PlayerNavMeshSearchRadius = 2;
    float MonsterRePathMaxTime = 0.5f;
    bool EnableAgentLocalAvoidance = true;
    float LocalAvoidanceStartDistance = 50;
    float CheckAvoidDistance = 2;
    /// Missiles aim at least this high above a monster's feet, in metres.
    float MinAgentHeight = 0.4f;
    /// Whether a job that moves the crowd is still running.
    bool IsAgentFollowSystemInFlight = false;

    float BatchSendExpTimeInterval = 0.2f;
    /// If the player picks up all experience items on the map at once, at most this number of items fly to the player.
    int32_t BatchPickExpItemMax = 200;

    /// Maximum number of monsters created in one fixed step.
    int32_t MaxSpawnPerTick = 15;
    /// Maximum number of monsters created in one fixed step at the lowest quality level.
    int32_t MaxSpawnPerTickLow = 8;
    float MonsterBornDelayTime = 0.6f;
    float MonsterBornNavMeshSearchRadius = 10;
    /// The search for the ground below a position starts this high above the position.
    float MonsterBornHeightSearchOffset = 2;
    /// The search for the ground below a destroyed bullet starts this high above the bullet.
    float MonsterNormalHeightOffset = 0.3f;
    /// The search for a pit below a crowd monster starts this high above the monster's feet.
    float MonsterFallHeightDetectOffset = 2.3f;
    float MonsterFallHeight = 1.5f;
    float MonsterFallRadiusCheck = 0.1f;
    float MonsterFallMass = 4;
    float MonsterFallForce = 10;
    float MonsterFallMaxTime = 5;
    float MonsterPunchBackTime = 0.5f;
    int32_t MonsterHitEffectFrameCount = 2;
    /// Asset path of the effect for dying monsters. Empty if there is none.
    std::string MonsterDeathBatchEffectPath;
    float MeshAnimLyingLoopTime = 0.5f;
    int32_t BossBattleWarningTimeSec = 30;

    /// Colours of damage numbers, from low to high damage. `GetDamageTextColor` chooses one of them.
    std::vector<Color32> DamageNumColors;
    int32_t DamageNumPerFrame = 10;
    std::set<int32_t> ServerDamageNumSkillList;
    float SyncSkillDamageTime = 1;
    /// Minimum damage to the player, as a fraction of full health.
    float DamageReductionLowestLimitationPer = 0.02f;
    int32_t MaxSkillLevel = 5;

    /// Whether a shader animates the monsters of the crowd. Otherwise, their meshes are changed in each frame.
    bool MonsterUseShaderAnimator = true;
    /// Whether a developer command has set `MonsterUseShaderAnimator`. Otherwise, it depends on the quality level.
    bool ShaderAnimatorFlagControl = false;
    std::shared_ptr<Material> DeadMaterialMeshAnimator;
    std::shared_ptr<Material> DeadMaterialShaderAnimator;
    /// Maximum number of simultaneous ragdolls at each quality level, starting with the lowest.
    std::array<int32_t, 4> MaxActiveRagdoll{1, 1, 1, 1};
    int32_t MaxActivePuppet = 10;
    int32_t CurrentActivePuppet = 0;

    uint64_t LocalEntityIndex = 100000;

    /// Called at the start of each battle. Reads values from the tables. If a table lacks a value, the old value is
    /// kept.
    static void InitFromGameConfig();

    static bool IsNormalSpawnGroupId(int32_t id) {
        return id >= MonsterNormalSpawnIdStart && id <= MonsterNormalSpawnIdEnd;
    }
    static bool IsBoidSpawnGroupId(int32_t id) { return id >= MonsterBoidSpawnIdStart && id <= MonsterBoidSpawnIdEnd; }
    /// Returns whether the entity was created by this client and not by the server.
    static bool IsLocalEntity(uint64_t index) { return index > 99999; }
    static uint64_t GetLocalEntityIndex() { return Get().LocalEntityIndex++; }

    /// Returns whether this is the ID of a skill in the table PassiveSkillInfos, which also contains items.
    static bool IsPVESkillId(int32_t skillId);
    /// Returns whether this is the ID of an item in the table PassiveSkillInfos.
    static bool IsPVESkillItemId(int32_t skillId);
    static bool IsBuffId(int32_t skillId) { return skillId >= BuffIDStart && skillId < BuffIDEnd; }
    static bool NeedShowServerDamageNum(int32_t skillId);
    static void AddServerDamageNumList(int32_t skillId) { Get().ServerDamageNumSkillList.insert(skillId); }
    static bool NeedNotifySkillDamage(int32_t skillId);
    /// Returns which colour in `DamageNumColors` a damage number has: from 1 (the first colour) for low damage to 4 for
    /// high damage.
    static int32_t GetDamageTextColor(int32_t attackBase, int32_t damage);

    static int32_t GetMaxRagdollCount();
    /// Reserves a ragdoll. Returns false if more than `MaxActivePuppet` are already reserved.
    static bool GetRagdollActiveToken();
    static void ReturnRagdollToken();
    static std::shared_ptr<Material> GetDeadMaterial();
    static bool IsVertexTextureFetchSupported() { return true; }
    /// Returns the number before the first space in `deviceVersion`, or 0 if there is no such number.
    static int32_t GetMajorGraphicsVersion(std::string_view deviceVersion);
};

}  // namespace Quillory
