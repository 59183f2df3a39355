#include "battle/crowd/spawn/NormalSpawnComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/match/SceneGfxControlComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/time/Time.h"

namespace Quillory {

void NormalSpawnComponent::CreateGroupFromQueue(std::span<MonsterCreationRequest> queue) {
    const ProfilerSample sample("Spawn.CreateGroupFromDict");
    for (auto& [id, wanted] : PVE2GamePlayUtils::Spawn_FetchGroupDataFromQueue(queue, true))
        _createGroup(std::move(wanted));
}

/// Creates a group whose monsters appear at random positions in several areas. `params.spawnPointList` describes each
/// area with five numbers: near, far, angle, radius, weight (see `SpawnPointData`).
void NormalSpawnComponent::_createGroup(GroupCreationDataParams params) {
    constexpr size_t kNumbersPerPoint = 5;
    std::span<const float> numbers = params.spawnPointList;
    if (numbers.size() % kNumbersPerPoint != 0)
        return Debug::LogError("NormalSpawnComponent spawnRuleConfig param count error {0}", numbers.size());
    SpawnGroup& group = pendingSpawnGroups.emplace_back();
    group.unitsEntityIndex = std::move(params.groupIdList);
    for (; !numbers.empty(); numbers = numbers.subspan(kNumbersPerPoint)) {
        group.AddSpawnPointData({.ForwardDistanceStart = numbers[0] + params.spawnForwardOffset,
                                 .ForwardDistanceEnd = numbers[1] + params.spawnForwardOffset,
                                 .ForwardAngleDegree = numbers[2],
                                 .RandomRadius = numbers[3],
                                 .RandomWeight = ToInt(std::floor(numbers[4]))});
    }
}

/// Chooses positions for a group once its monsters exist, and shows the group after the spawn effect.
class NormalSpawnSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    NormalSpawnSystem() : CommonSystem(Matcher::AllOf<NormalSpawnComponent>()) {}

    void FixedExecute() override {
        const GameEntity* player = Crowd::FindPlayer();
        if (!player) return;
        for (const GameEntity& scene : GetEntities()) {
            ShowMonsters(*scene.normalSpawnComponent(), PositionOf(*player));
            PlaceMonsters(scene, PositionOf(*player));
        }
    }

private:
    /// Shows the groups whose spawn effect is over.
    static void ShowMonsters(NormalSpawnComponent& spawns, const Vector3& playerPos) {
        const ProfilerSample sample("NSS.ShowMonster");
        const auto isDue = [](const SpawnGroup& group) { return group.GetEntityShowTime() < Time::Now(); };
        for (SpawnGroup& group : spawns.positionPendingInitList) {
            if (isDue(group)) group.SetEntityShow(playerPos);
        }
        std::erase_if(spawns.positionPendingInitList, isDue);
    }

    /// Chooses positions for the monsters of each group that is complete. They appear there later, in `ShowMonsters`.
    static void PlaceMonsters(const GameEntity& scene, const Vector3& playerPos) {
        const ProfilerSample sample("NSS.SpawnMonster");
        NormalSpawnComponent& spawns = *scene.normalSpawnComponent();
        for (SpawnGroup& group : spawns.pendingSpawnGroups) {
            if (!AreAllCreated(group.unitsEntityIndex)) continue;
            for (const uint64_t index : group.unitsEntityIndex)
                group.Init(FindEntity(index), playerPos, Crowd::CameraForward(), scene.sceneGfxControlComponent());
            group.SetEntityShowTime();

            // The empty list marks the group as placed, so that it is removed below.
            group.unitsEntityIndex.clear();
            spawns.positionPendingInitList.push_back(std::move(group));
        }
        std::erase_if(spawns.pendingSpawnGroups,
                      [](const SpawnGroup& group) { return group.unitsEntityIndex.empty(); });
    }
};

REGISTER_ENTITY_COMPONENT(NormalSpawnComponent)
REGISTER_SYSTEM(NormalSpawnSystem)

}  // namespace Quillory
