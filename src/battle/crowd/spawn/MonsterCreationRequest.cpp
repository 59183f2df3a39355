#include "battle/crowd/spawn/MonsterCreationRequest.h"

#include "battle/PVE2GamePlayConstant.h"
#include "core/profiling/ProfilerSample.h"

namespace Quillory {

std::map<int64_t, GroupCreationDataParams> PVE2GamePlayUtils::Spawn_FetchGroupDataFromQueue(
    std::span<MonsterCreationRequest> queue, bool bNormalGroup) {
    const ProfilerSample sample("Spawn.FetchGroupDataFromQueue");
    const auto isOfKind =
        bNormalGroup ? PVE2GamePlayConstant::IsNormalSpawnGroupId : PVE2GamePlayConstant::IsBoidSpawnGroupId;
    std::map<int64_t, GroupCreationDataParams> groups;
    for (MonsterCreationRequest& request : queue) {
        const auto resource = static_cast<int32_t>(request.groupId / PVE2GamePlayConstant::SPAWNID_ENLARGE);
        if (request.eState != CreationState::New || !isOfKind(resource)) continue;
        const GroupCreationDataParams empty{{}, request.spawnPoints, request.forwardOffset};
        groups.try_emplace(request.groupId, empty).first->second.groupIdList.push_back(request.entityIndex);
        request.eState = CreationState::Wait;
    }
    return groups;
}

}  // namespace Quillory
