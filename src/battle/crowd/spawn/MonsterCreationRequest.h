#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace Quillory {

enum class CreationState {
    New = 0,
    /// A group holds the monster, so it may be made.
    Wait = 1,
    Finish = 2,
};

/// A monster that a wave has asked for.
struct MonsterCreationRequest {
    int32_t actorTblId = 0;
    /// When the monster is due by the logic clock, in milliseconds; only its strength depends on it.
    float creationTimeMs = 0;
    uint64_t entityIndex = 0;
    /// The group's id: the wave's resource times `SPAWNID_ENLARGE`, and a running count.
    int64_t groupId = 0;
    int32_t level = 0;
    float speedScale = 1;
    /// How many metres further out than the wave's row says the monster appears.
    float forwardOffset = 0;
    /// The experience that the monster drops, with a chance in per cent.
    int32_t exp = 0, dropProbablity = 0;
    /// The id of the wave's row.
    int32_t spawnTbl = 0;
    CreationState eState = CreationState::New;
    /// The places of the wave, which its rule owns.
    std::span<const float> spawnPoints;
};

/// The requests of one group.
struct GroupCreationDataParams {
    /// The monsters' entity indices.
    std::vector<uint64_t> groupIdList;
    std::span<const float> spawnPointList;
    float spawnForwardOffset = 0;
};

namespace PVE2GamePlayUtils {

/// Claims the new requests of normal groups, or those of formations, and gives them by group.
std::map<int64_t, GroupCreationDataParams> Spawn_FetchGroupDataFromQueue(std::span<MonsterCreationRequest> queue,
                                                                         bool bNormalGroup);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
