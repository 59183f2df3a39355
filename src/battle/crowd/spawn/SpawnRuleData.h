#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

struct MonsterSpawnData {
    int32_t actorTblId = 0;
    /// The later a monster appears in a round, the stronger it is. This monster is as strong as if it appeared this
    /// many milliseconds later, but its appearance isn't delayed.
    int32_t spawnDealyTimeMs = 0;
    int32_t randomWeight = 0;
};

/// A wave of monsters: defines which monsters appear, when, and how many. Times are in milliseconds on the logic clock,
/// which counts from the start of the round (see `SceneTimeComponent`).
struct SpawnRuleData {
    /// `tblId` is the ID of the wave's row in the table PVE2MonsterWave. `resId` determines the type of the wave: for
    /// example, 20001 to 30000 are formations.
    int32_t tblId = 0, resId = 0;
    int64_t startTimeMs = 0;
    /// Time at which the wave last spawned monsters; 0 if it hasn't spawned any yet.
    int64_t lastSpawnTimeMs = 0;
    int32_t frequencyMs = 0;
    int32_t monsterLevelOffset = 0;
    float monsterSpeedScale = 1;
    /// Maximum number of monsters per spawn; 0 for no limit.
    int32_t monsterAdditionSpawnLimit = 0;
    /// `repeatCount` is the number of times that the wave spawns monsters; 0 for no limit. `remainCount` is the number
    /// of times that remain.
    int32_t repeatCount = 0, remainCount = 0;
    /// The wave spawns monsters until the battle contains this number of monsters.
    int32_t minimumMonsterCount = 0;
    /// Defines where the monsters appear. A normal wave has five numbers for each area: near, far, angle, radius and
    /// weight (see `SpawnPointData`). A formation has six numbers in total: shape, columns, spacing, noise, angle and
    /// distance (see `docs/monsters.md`).
    std::vector<float> spawnPointsRawList;
    /// Experience that each monster drops, and the probability of the drop in percent.
    int32_t monsterDropExp = 0, monsterDropExpProbablity = 0;

    /// A wave begins with several opening rounds. Each of them spawns more monsters than the previous one, and farther
    /// away from the player. `firstActive_SpawnTotalRound` is 0 once all opening rounds are over.
    int64_t firstActive_SpawnIntervalMS = 0, firstActive_SpawnTotalTimeMS = 0, firstActive_LastSpawnTime = 0;
    float firstActive_SpawnForwardOffset = 0, firstActive_CurrentSpawnOffset = 0;
    int32_t firstActive_SpawnTotalCount = 0, firstActive_SpawnTotalRound = 0, firstActive_CurSpawnRound = 0;

    std::vector<MonsterSpawnData> monsterDataList;

    /// Reads the table row of the wave, except for its list of monsters. Throws `Error` if a value is missing or
    /// invalid.
    void Init(const PbProtocol::PVE2MonsterWaveData& row);
    /// Reads the list of monsters from the wave's table row, which refers to them by their index in
    /// `levelMonsterIdList`. Throws `Error` if a value is invalid.
    void AddMonsters(const PbProtocol::PVE2MonsterWaveData& row, std::span<const int32_t> levelMonsterIdList);
    void AddMonster(int32_t id, int32_t delayTime, int32_t weight);
    /// Picks a random monster by weight. May return null.
    const MonsterSpawnData* GetRandomMonsterData() const;

    bool HasEnded() const { return remainCount <= 0 && repeatCount != 0 && firstActive_SpawnTotalRound < 1; }
    /// Returns whether it is time for the wave's next opening round (see `firstActive_SpawnTotalRound`).
    bool IsFirstSpawnActive(int64_t curMs) const;
    /// Starts the wave's next opening round (see `firstActive_SpawnTotalRound`). Returns the number of monsters to
    /// spawn. If `bCheckActiveCount` is true, `nCurActiveCount` living and `creationQueueCount` requested monsters
    /// count towards `minimumMonsterCount`.
    int32_t CheckMultiRoundSpawn(int64_t curMs, int32_t nCurActiveCount, int32_t creationQueueCount,
                                 bool bCheckActiveCount);
    void ResetMultiRoundSpawn(int64_t curMs);
    /// Called when the wave has spawned monsters, except during its opening rounds. Stores the time, and decreases
    /// `remainCount`.
    void ActiveSpawn(int64_t curMs);

    /// Returns a new ID for a group of monsters of this wave (see `MonsterCreationRequest::groupId`).
    int64_t RequestGroupId();

private:
    int32_t _getCurRoundSpawnCount() const;

    int32_t totalMonsterWeight = 0;
    /// Sequence number of the last group.
    int64_t mGroups = 0;
};

}  // namespace Quillory
