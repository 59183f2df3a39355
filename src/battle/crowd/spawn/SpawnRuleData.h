#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct MonsterSpawnData {
    int32_t actorTblId = 0;
    /// Milliseconds of delay. The monster comes no later for it, only stronger.
    int32_t spawnDealyTimeMs = 0;
    int32_t randomWeight = 0;
};

/// One wave: which monsters come when, and how many. Times are milliseconds of the logic clock.
struct SpawnRuleData {
    /// The wave's row, and the resource whose range tells normal groups from formations.
    int32_t tblId = 0, resId = 0;
    int64_t startTimeMs = 0;
    /// When the last monsters came; 0 ahead of the first.
    int64_t lastSpawnTimeMs = 0;
    int32_t frequencyMs = 0;
    int32_t monsterLevelOffset = 0;
    float monsterSpeedScale = 1;
    /// The most monsters at once; 0 for no limit.
    int32_t monsterAdditionSpawnLimit = 0;
    /// How often the wave comes, and how often still; 0 repeats without an end.
    int32_t repeatCount = 0, remainCount = 0;
    /// The wave fills the battle up to so many monsters.
    int32_t minimumMonsterCount = 0;
    std::vector<float> spawnPointsRawList;
    int32_t monsterDropExp = 0, monsterDropExpProbablity = 0;

    /// The first monsters come in growing rounds, each further out. Without rounds left, the total is 0.
    int64_t firstActive_SpawnIntervalMS = 0, firstActive_SpawnTotalTimeMS = 0, firstActive_LastSpawnTime = 0;
    float firstActive_SpawnForwardOffset = 0, firstActive_CurrentSpawnOffset = 0;
    int32_t firstActive_SpawnTotalCount = 0, firstActive_SpawnTotalRound = 0, firstActive_CurSpawnRound = 0;

    std::vector<MonsterSpawnData> monsterDataList;

    /// Reads all but the monsters, from a row with one frequency. Throws `Error` with what is wrong.
    void Init(const PbProtocol::PVE2MonsterWaveData& row);
    /// Adds the row's monsters, by their places in the level's list. Throws like `Init`, and keeps those before.
    void AddMonsters(const PbProtocol::PVE2MonsterWaveData& row, std::span<const int32_t> levelMonsterIdList);
    void AddMonster(int32_t id, int32_t delayTime, int32_t weight);
    /// Draws a monster by weight; may be none.
    const MonsterSpawnData* GetRandomMonsterData() const;

    bool HasEnded() const { return remainCount <= 0 && repeatCount != 0 && firstActive_SpawnTotalRound < 1; }
    /// Whether one of the first rounds is due.
    bool IsFirstSpawnActive(int64_t curMs) const;
    /// Takes the next round, and gives its monsters.
    int32_t CheckMultiRoundSpawn(int64_t curMs, int32_t nCurActiveCount, int32_t creationQueueCount,
                                 bool bCheckActiveCount);
    void ResetMultiRoundSpawn(int64_t curMs);
    /// Counts a regular spawn of the wave.
    void ActiveSpawn(int64_t curMs);

    int64_t RequestGroupId();

private:
    int32_t _getCurRoundSpawnCount() const;

    int32_t totalMonsterWeight = 0;
    int64_t mGroups = 0;
};

}  // namespace Quillory
