#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/PauseFlag.h"
#include "battle/crowd/CrowdHelpers.h"
#include "battle/pve/areas/PVE2SceneAreaComponent.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "ecs/world/WorldModule.h"
#include "engine/jobs/Jobs.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/Navigation.h"

namespace Quillory {

/// Moves areas with their owners, applies their effects to the actors inside, and removes expired areas.
class PVE2SceneAreaJobSystem final : public CommonSystem<GameEntity>, public ISetupSystem, public IFixedExecuteSystem {
public:
    PVE2SceneAreaJobSystem() : CommonSystem(Matcher::AllOf<PVE2SceneAreaComponent>()) {}

    void SetUp() override { bGamePause.ListenForPauses(); }

    void FixedExecute() override {
        auto* areas = GetSceneComponent<PVE2SceneAreaComponent>();
        if (bGamePause || !areas || areas->GetActiveAreaCount() == 0) return;
        CollectActors();
        if (entities.empty()) return;
        FollowOwners(*areas);
        FindInside(*areas);
        ApplyAreas(*areas);
        // Remove expired areas.
        const auto profiler = ProfilerFactory::GetAndStartProfiler("SAJS.UpdateArea");
        areas->UpdateArea();
    }

private:
    /// Maximum distance from the navigation mesh, along each axis, at which an actor counts as standing on it.
    static constexpr float NavMeshQueryRadius = 0.5f;
    static constexpr size_t kActorsPerBatch = 32;

    /// Lists all actors that areas can affect, and their positions. Falling monsters aren't affected.
    void CollectActors() {
        static const Matcher kMonsters =
            Matcher::AllOf<TagMonsterTypeComponent>().NoneOf<PVE2MonsterFallingComponent>();
        static const Matcher kRoles = Matcher::AllOf<TagRoleTypeComponent>();
        const auto profiler = ProfilerFactory::GetAndStartProfiler("SAJS.ReadTransform");
        entities.clear();
        Positions.clear();
        for (const Matcher* kind : {&kMonsters, &kRoles}) {
            for (GameEntity& actor : Crowd::World().GetGroup(*kind).GetEntities()) {
                entities.emplace_back(&actor);
                Positions.push_back(PositionOf(actor));
            }
        }
    }

    static void FollowOwners(PVE2SceneAreaComponent& areas) {
        for (auto& [id, area] : areas.GetAreaDataMap()) {
            if (!area.bindActorPos || !area.owner || !area.owner->HasComponent<TransformComponent>()) continue;
            area.pos = PositionOf(*area.owner);
            areas.isAddNew = true;
        }
    }

    /// Lists all areas in `Areas`. For each of them, fills `mInside[i]` with the actors inside, as indices in
    /// `entities`. Two jobs run on several threads: `ReadPositionJob` moves the actors' `Positions` onto the navigation
    /// mesh, if there is one. Then `CheckAreaContainJob` compares them with the areas.
    void FindInside(const PVE2SceneAreaComponent& areas) {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("SAJS.CheckAreaContain");
        areas.GetJobData(Areas);
        // Never shrink the list, so that the lists inside keep their memory.
        mInside.resize(std::max(mInside.size(), Areas.size()));
        mMesh = Navigation::Mesh();
        const JobHandle snapped = Jobs::ScheduleRanges(mMesh ? Positions.size() : 0, kActorsPerBatch,
                                                       Bind<&PVE2SceneAreaJobSystem::ReadPositionJob>(this));
        Jobs::ScheduleRanges(Areas.size(), 1, Bind<&PVE2SceneAreaJobSystem::CheckAreaContainJob>(this), snapped)
            .Complete();
        mMesh = nullptr;
    }

    /// Moves the positions of actors to the nearest point of the navigation mesh. Positions that are too far from it
    /// stay unchanged.
    void ReadPositionJob(size_t from, size_t to) {
        for (Vector3& position : std::span(Positions).subspan(from, to - from)) {
            // Check the nearest point as well: it may be outside the box even if its polygon overlaps the box.
            const Bounds box{position, Vector3::One() * NavMeshQueryRadius};
            const NavLocation ground = mMesh->NearestInBox(box.center, box.extents);
            if (ground && box.Contains(ground.position)) position = ground.position;
        }
    }

    /// Finds the actors inside each area. All areas are treated as spheres, whatever their shape.
    void CheckAreaContainJob(size_t from, size_t to) {
        for (size_t area = from; area < to; ++area) {
            mInside[area].clear();
            for (size_t slot = 0; slot < Positions.size(); ++slot) {
                if (Distance(Areas[area].pos, Positions[slot]) <= Areas[area].radius) mInside[area].push_back(slot);
            }
        }
    }

    /// Applies the effect of each area to the actors inside, which `FindInside` has found.
    void ApplyAreas(PVE2SceneAreaComponent& areas) const {
        const auto profiler = ProfilerFactory::GetAndStartProfiler("SAJS.ProcessAreaEffect");
        for (size_t i = 0; i < Areas.size(); ++i) {
            DynamicAreaData* area = areas.GetAreaData(Areas[i].areaIdx);
            for (const size_t slot : mInside[i]) {
                if (area && entities[slot]) area->DoEffect(*entities[slot]);
            }
        }
    }

    PauseFlag bGamePause;
    /// All monsters and players, and their positions.
    std::vector<EntityRef> entities;
    std::vector<Vector3> Positions;
    /// All areas, and for each of them the indices of the actors inside.
    std::vector<DynamicAreaJobData> Areas;
    std::vector<std::vector<size_t>> mInside;
    /// The navigation mesh while the jobs are running, otherwise null.
    std::shared_ptr<const NavMesh> mMesh;
};

REGISTER_SYSTEM(PVE2SceneAreaJobSystem)

}  // namespace Quillory
