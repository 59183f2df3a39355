#include "battle/crowd/spawn/MonsterCreationRequest.h"

#include "battle/PVE2GamePlayConstant.h"
#include "core/profiling/ProfilerSample.h"

namespace Quillory {

std::map<int64_t, GroupCreationDataParams> PVE2GamePlayUtils::Spawn_FetchGroupDataFromQueue(
    std::span<MonsterCreationRequest> queue, bool bNormalGroup) {
    const ProfilerSample sample("Spawn.FetchGroupDataFromQueue");
    // `NormalSpawnComponent` asks for normal groups, `BoidsFormationComponent` for formations ("boids").
    const auto isOfKind =
        bNormalGroup ? PVE2GamePlayConstant::IsNormalSpawnGroupId : PVE2GamePlayConstant::IsBoidSpawnGroupId;
    std::map<int64_t, GroupCreationDataParams> groups;
    for (MonsterCreationRequest& request : queue) {
        // The group's ID consists of the wave's `resId`, which determines the kind of the group, and a sequence number.
        const auto waveResId = static_cast<int32_t>(request.groupId / PVE2GamePlayConstant::SPAWNID_ENLARGE);
        if (request.eState != CreationState::New || !isOfKind(waveResId)) continue;

        // All monsters of a group have the same spawn points and offset. Copy them from the first monster.
        GroupCreationDataParams& group = groups[request.groupId];
        if (group.groupIdList.empty()) {
            group.spawnPointList = request.spawnPoints;
            group.spawnForwardOffset = request.forwardOffset;
        }
        group.groupIdList.push_back(request.entityIndex);
        // The monster now belongs to a group, and can be created.
        request.eState = CreationState::Wait;
    }
    return groups;
}

}  // namespace Quillory
