#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace Quillory {

enum class CreationState {
    New = 0,
    /// The monster was assigned to a group, so it can be created.
    Wait = 1,
    Finish = 2,
};

/// A monster that a wave has requested.
struct MonsterCreationRequest {
    int32_t actorTblId = 0;
    /// Scheduled time on the logic clock (see `SceneTimeComponent`), in milliseconds. Only affects the monster's
    /// strength.
    float creationTimeMs = 0;
    uint64_t entityIndex = 0;
    /// ID of the group: the wave's `resId` times `SPAWNID_ENLARGE`, plus a counter.
    int64_t groupId = 0;
    int32_t level = 0;
    float speedScale = 1;
    /// Metres added to the monster's spawn distance from the player.
    float forwardOffset = 0;
    /// Experience that the monster drops, and the probability of the drop in percent.
    int32_t exp = 0, dropProbablity = 0;
    /// ID of the wave's table row.
    int32_t spawnTbl = 0;
    CreationState eState = CreationState::New;
    /// Where the wave's monsters may appear. Owned by the wave's `SpawnRuleData`.
    std::span<const float> spawnPoints;
};

struct GroupCreationDataParams {
    /// Indices of the monsters' entities.
    std::vector<uint64_t> groupIdList;
    std::span<const float> spawnPointList;
    float spawnForwardOffset = 0;
};

namespace PVE2GamePlayUtils {

/// Collects the new requests by group ID, and marks them as waiting. If `bNormalGroup` is true, includes only normal
/// groups; otherwise only formations.
std::map<int64_t, GroupCreationDataParams> Spawn_FetchGroupDataFromQueue(std::span<MonsterCreationRequest> queue,
                                                                         bool bNormalGroup);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
