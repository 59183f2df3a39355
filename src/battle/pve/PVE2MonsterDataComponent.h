#pragma once

#include <optional>
#include <set>
#include <span>
#include <vector>

#include "battle/crowd/spawn/MonsterCreationRequest.h"
#include "battle/crowd/spawn/SpawnRuleData.h"
#include "ecs/framework/Group.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

/// Spawns the waves of the monster mode. The monsters are created by this client, not by the server. Attached to the
/// scene entity. Times are in milliseconds on the logic clock (see `GetServerLogicTimeSinceStart`).
class PVE2MonsterDataComponent final : public IComponent {
public:
    /// Spawn rules for normal groups, and for groups that move in formation: one per wave, in table order.
    std::vector<SpawnRuleData> monsterSpawnRuleMap, boidsSpawnRuleMap;
    int32_t monsterCamp = 0;
    int32_t monsterBaseLevel = 0;
    /// New monsters get stronger over time: every `enemyBoostBaseSec` seconds, their health and attack increase by the
    /// fractions `enemyHPBoostPer` and `enemyAttackBoostPer` of the base values.
    int32_t enemyBoostBaseSec = 30;
    float enemyHPBoostPer = 0.1f, enemyAttackBoostPer = 0.1f;
    /// Number of monsters that are playing their death action. Updated by each monster's `ActionV2Component`.
    int32_t CurrentMonsterDeadAction = 0;

    /// Returns the IDs of the level's first and last wave. Empty if the level's table row is malformed.
    static std::optional<std::pair<int32_t, int32_t>> WaveRangeOf(const PbProtocol::PveInfoData& level);
    /// Returns all monsters, including elites and bosses.
    static Group<GameEntity>& Monsters();

    /// Creates the spawn rules for the current level. Called once by the HUD of the monster mode.
    void InitFromCurrentLevel();
    /// Creates spawn rules for the waves with these IDs. The last parameter sets `enemyBoostBaseSec`,
    /// `enemyAttackBoostPer` and `enemyHPBoostPer`.
    void InitMonsterSpawnRuleData(int32_t resStartId, int32_t resEndId, int32_t level,
                                  std::span<const int32_t> levelMonsterIdList,
                                  std::span<const float> levelMonsterEliteBoostConfig);
    /// Creates the spawn rule for one wave. Logs an error if the wave's table row is malformed.
    void AddRule(const PbProtocol::PVE2MonsterWaveData& row, std::span<const int32_t> levelMonsterIdList);
    /// Creates pooled entities for `maxCount` monsters.
    void InitMonsterEntityPool(int32_t maxCount);

    /// Moves the camera further away when the first wave with a warning starts. Call this, `CheckMonsterSpawn` and
    /// `CheckCreateActor` in each fixed step, in this order.
    void CheckCameraEvo(int64_t logicTimeMs);
    /// Queues the monsters that have to be created now. Returns whether the caller has to call `CreateGroupFromQueue`,
    /// which assigns them to groups.
    bool CheckMonsterSpawn(int64_t logicTime);
    std::span<MonsterCreationRequest> GetCreationQueue() { return monsterCreationQueue; }
    /// Creates the queued monsters that already belong to a group, up to a maximum number per step.
    void CheckCreateActor();

    void ClearCreationQueue() { monsterCreationQueue.clear(); }
    /// Called when a boss fight starts. Removes all living monsters except bosses. Normal monsters drop their
    /// experience.
    void DestroyMonster();
    /// Pauses the waves. Returns false if they were already paused.
    bool PauseMonsterSpawn() { return !std::exchange(bPause, true); }
    void RestoreMonsterSpawn() { bPause = false; }

    /// Creates a monster far outside the map, where it waits until its group moves it to its starting position. Logs an
    /// error and returns null if its table rows are incomplete.
    GameEntity* _createMonsterEntity(const MonsterCreationRequest& request);

    void InternalDestroy() override;

private:
    bool _doMonsterSpawn(std::vector<SpawnRuleData>& rules, int64_t logicTime, bool isFormation);
    /// If the wave is due, records the time and returns the number of monsters to create, which may be 0. If it isn't
    /// due, returns an empty value.
    std::optional<int32_t> TryStartSpawn(SpawnRuleData& rule, int64_t logicTime, bool isFormation) const;
    void QueueMonsters(SpawnRuleData& rule, int32_t count, int64_t logicTime);

    std::vector<MonsterCreationRequest> monsterCreationQueue;
    /// Time at which the camera moves further away; 0 if it doesn't.
    int64_t firstCameraEvoTimeMs = 0;
    bool bPause = false;
    bool mDisabledBornEffect = false;
    /// IDs of monsters whose incomplete table rows have already been logged.
    std::set<int32_t> mLoggedMonsters;
};

namespace PVE2GamePlayUtils {

/// Returns `Base`, increased by the fraction `OneLevelPer` for each full period of `boostTimeBase` seconds.
int32_t GetMonsterBoostPropertyFromTime(int32_t Base, int32_t boostTimeBase, float OneLevelPer, int32_t creationTimeMs);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
