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

/// The waves of a battle, and the monsters that this client makes for them; on the scene entity. Times are
/// milliseconds of the logic clock.
class PVE2MonsterDataComponent final : public IComponent {
public:
    /// The waves of normal groups and of formations, in the order of the table.
    std::vector<SpawnRuleData> monsterSpawnRuleMap, boidsSpawnRuleMap;
    int32_t monsterCamp = 0;
    int32_t monsterBaseLevel = 0;
    /// How new monsters grow: each time so many seconds have passed, they have these shares of their base more.
    int32_t enemyBoostBaseSec = 30;
    float enemyHPBoostPer = 0.1f, enemyAttackBoostPer = 0.1f;
    /// The monsters of the crowd who play their death action; their `ActionV2Component` counts them.
    int32_t CurrentMonsterDeadAction = 0;

    /// The first and the last row of the level's waves; none when its text is broken.
    static std::optional<std::pair<int32_t, int32_t>> WaveRangeOf(const PbProtocol::PveInfoData& level);
    /// All monsters, elites and bosses.
    static Group<GameEntity>& Monsters();

    /// Makes the rules of the running battle's level. The mode's HUD calls it, once.
    void InitFromCurrentLevel();
    /// Makes rules of these rows of the waves. The boost is seconds, attack and health.
    void InitMonsterSpawnRuleData(int32_t resStartId, int32_t resEndId, int32_t level,
                                  std::span<const int32_t> levelMonsterIdList,
                                  std::span<const float> levelMonsterEliteBoostConfig);
    /// Makes a rule of a wave. A broken row is one line of the log.
    void AddRule(const PbProtocol::PVE2MonsterWaveData& row, std::span<const int32_t> levelMonsterIdList);
    /// Fills the world's pools for so many monsters.
    void InitMonsterEntityPool(int32_t maxCount);

    // The work of a fixed step, in this order.
    /// Moves the camera out with the first wave that warns, once.
    void CheckCameraEvo(int64_t logicTimeMs);
    /// Asks for the monsters that are due. True when the groups are to look at the queue.
    bool CheckMonsterSpawn(int64_t logicTime);
    std::span<MonsterCreationRequest> GetCreationQueue() { return monsterCreationQueue; }
    /// Makes some of the monsters that a group waits for.
    void CheckCreateActor();

    void ClearCreationQueue() { monsterCreationQueue.clear(); }
    /// Removes all living monsters but bosses; the crowd drops its experience.
    void DestroyMonster();
    /// Stops the waves. False when they were paused already.
    bool PauseMonsterSpawn() { return !std::exchange(bPause, true); }
    void RestoreMonsterSpawn() { bPause = false; }

    /// Makes a monster, parked until a group shows it. None, and a line of the log, when its rows are not whole.
    GameEntity* _createMonsterEntity(const MonsterCreationRequest& request);

    void InternalDestroy() override;

private:
    bool _doMonsterSpawn(std::vector<SpawnRuleData>& rules, int64_t logicTime, bool checkCount);
    /// How many monsters the rule asks for now; none when it is not due.
    std::optional<int32_t> TakeTurn(SpawnRuleData& rule, int64_t logicTime, bool checkCount) const;
    void Request(SpawnRuleData& rule, int32_t count, int64_t logicTime);

    std::vector<MonsterCreationRequest> monsterCreationQueue;
    /// When the camera moves out, in milliseconds of the logic clock; 0 for never.
    int64_t firstCameraEvoTimeMs = 0;
    bool bPause = false;
    bool mSwitchedBirthsOff = false;
    /// The ids of monsters whose rows were found broken.
    std::set<int32_t> mRefused;
};

namespace PVE2GamePlayUtils {

/// The base, and that share of it for each whole period of `boostTimeBase` seconds.
int32_t GetMonsterBoostPropertyFromTime(int32_t Base, int32_t boostTimeBase, float OneLevelPer, int32_t creationTimeMs);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
