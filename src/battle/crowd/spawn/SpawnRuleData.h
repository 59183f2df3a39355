#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct MonsterSpawnData {
    int32_t actorTblId = 0;
    /// Makes the monster as strong as if it appeared this many milliseconds later. Doesn't delay it.
    int32_t spawnDealyTimeMs = 0;
    int32_t randomWeight = 0;
};

/// A wave of monsters: which ones appear, when, and how many. Times are in milliseconds on the logic clock (see
/// `SceneTimeComponent`).
struct SpawnRuleData {
    /// `tblId` is the ID of the wave's table row. The range of `resId` distinguishes normal groups from formations.
    int32_t tblId = 0, resId = 0;
    int64_t startTimeMs = 0;
    /// When the wave last spawned monsters; 0 if it hasn't done so yet.
    int64_t lastSpawnTimeMs = 0;
    int32_t frequencyMs = 0;
    int32_t monsterLevelOffset = 0;
    float monsterSpeedScale = 1;
    /// Maximum number of monsters per spawn; 0 for no limit.
    int32_t monsterAdditionSpawnLimit = 0;
    /// `repeatCount` is the total number of times that the wave spawns monsters (0 for no limit), `remainCount` is the
    /// number of times left.
    int32_t repeatCount = 0, remainCount = 0;
    /// The wave spawns monsters until the battle contains this many.
    int32_t minimumMonsterCount = 0;
    std::vector<float> spawnPointsRawList;
    int32_t monsterDropExp = 0, monsterDropExpProbablity = 0;

    /// The wave starts with several initial rounds of monsters, each larger and farther away than the last.
    /// `firstActive_SpawnTotalRound` is 0 when no rounds are left.
    int64_t firstActive_SpawnIntervalMS = 0, firstActive_SpawnTotalTimeMS = 0, firstActive_LastSpawnTime = 0;
    float firstActive_SpawnForwardOffset = 0, firstActive_CurrentSpawnOffset = 0;
    int32_t firstActive_SpawnTotalCount = 0, firstActive_SpawnTotalRound = 0, firstActive_CurSpawnRound = 0;

    std::vector<MonsterSpawnData> monsterDataList;

    /// Reads everything except the monsters. Throws `Error` if a value is invalid or there isn't exactly one frequency.
    void Init(const PbProtocol::PVE2MonsterWaveData& row);
    /// Adds the row's monsters, which are indices into `levelMonsterIdList`. Throws `Error` at the first invalid value.
    void AddMonsters(const PbProtocol::PVE2MonsterWaveData& row, std::span<const int32_t> levelMonsterIdList);
    void AddMonster(int32_t id, int32_t delayTime, int32_t weight);
    /// Picks a random monster by weight. May return null.
    const MonsterSpawnData* GetRandomMonsterData() const;

    bool HasEnded() const { return remainCount <= 0 && repeatCount != 0 && firstActive_SpawnTotalRound < 1; }
    /// Returns whether the next initial round is due.
    bool IsFirstSpawnActive(int64_t curMs) const;
    /// Starts the next initial round. Returns the number of monsters in that round.
    int32_t CheckMultiRoundSpawn(int64_t curMs, int32_t nCurActiveCount, int32_t creationQueueCount,
                                 bool bCheckActiveCount);
    void ResetMultiRoundSpawn(int64_t curMs);
    /// Records that the wave has spawned monsters outside the initial rounds.
    void ActiveSpawn(int64_t curMs);

    int64_t RequestGroupId();

private:
    int32_t _getCurRoundSpawnCount() const;

    int32_t totalMonsterWeight = 0;
    int64_t mGroups = 0;
};

}  // namespace Quillory
