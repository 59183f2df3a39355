#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace Quillory {

enum class CreationState {
    New = 0,
    /// A group holds it, so it may be made.
    Wait = 1,
    Finish = 2,
};

/// A monster that a wave has asked for.
struct MonsterCreationRequest {
    int32_t actorTblId = 0;
    /// Of the logic clock; only its strength depends on it.
    float creationTimeMs = 0;
    uint64_t entityIndex = 0;
    /// The wave's resource times `SPAWNID_ENLARGE`, and a running count.
    int64_t groupId = 0;
    int32_t level = 0;
    float speedScale = 1;
    /// Metres further out than the wave's row says.
    float forwardOffset = 0;
    /// What it drops, with a chance in per cent.
    int32_t exp = 0, dropProbablity = 0;
    /// The wave's row.
    int32_t spawnTbl = 0;
    CreationState eState = CreationState::New;
    /// Its rule owns them.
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

/// Claims the new requests of normal groups, or those of formations; by group.
std::map<int64_t, GroupCreationDataParams> Spawn_FetchGroupDataFromQueue(std::span<MonsterCreationRequest> queue,
                                                                         bool bNormalGroup);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
