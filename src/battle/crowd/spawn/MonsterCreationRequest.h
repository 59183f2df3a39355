#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace Quillory {

enum class CreationState {
    New = 0,
    /// The monster belongs to a group, and is waiting to be created.
    Wait = 1,
    Finish = 2,
};

/// A monster that a wave has requested.
struct MonsterCreationRequest {
    int32_t actorTblId = 0;
    /// The later a monster appears in a round, the stronger it is. This monster is as strong as if it appeared at this
    /// time, even if it actually appears earlier. In milliseconds on the logic clock (see `SceneTimeComponent`).
    float creationTimeMs = 0;
    uint64_t entityIndex = 0;
    /// ID of the monster's group: the `resId` of the wave, multiplied by `SPAWNID_ENLARGE`, plus a sequence number.
    int64_t groupId = 0;
    int32_t level = 0;
    float speedScale = 1;
    /// The monster appears this many metres farther away from the player than the wave defines.
    float forwardOffset = 0;
    /// Experience that the monster drops, and the probability of the drop in percent.
    int32_t exp = 0, dropProbablity = 0;
    /// ID of the wave's table row.
    int32_t spawnTbl = 0;
    CreationState eState = CreationState::New;
    /// Areas in which the monsters of this wave can appear, or the settings of their formation. Refers to
    /// `spawnPointsRawList` of the wave, which describes the numbers.
    std::span<const float> spawnPoints;
};

struct GroupCreationDataParams {
    /// Entity indices of the monsters in the group.
    std::vector<uint64_t> groupIdList;
    /// `spawnPoints` of the monsters in the group.
    std::span<const float> spawnPointList;
    /// `forwardOffset` of the monsters in the group.
    float spawnForwardOffset = 0;
};

namespace PVE2GamePlayUtils {

/// Returns the groups that new requests in the queue belong to. The key is the group ID. Changes the state of these
/// requests to `Wait`. If `bNormalGroup` is true, only returns normal groups, otherwise only formations.
std::map<int64_t, GroupCreationDataParams> Spawn_FetchGroupDataFromQueue(std::span<MonsterCreationRequest> queue,
                                                                         bool bNormalGroup);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
