#include <benchmark/benchmark.h>
#include <recastnavigation/DetourCrowd.h>
#include <unistd.h>

#include "Timing.h"
#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "battle/ActorHelpers.h"
#include "battle/FightGame.h"
#include "battle/GameLayers.h"
#include "battle/crowd/testing/CrowdTestScene.h"
#include "battle/match/map/MapMarkers.h"
#include "battle/movement/TransformComponent.h"
#include "battle/testing/BattleManagers.h"
#include "core/CoreServices.h"
#include "core/events/MassEventManager.h"
#include "ecs/world/WorldModule.h"
#include "engine/files/Folders.h"
#include "engine/jobs/Jobs.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavTile.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FrameLoop.h"
#include "engine/testing/Allocations.h"
#include "engine/time/Time.h"
#include "protocol/codec/Codec.h"

namespace Quillory {

namespace {

constexpr float kCrowdStep = 1.0f / 15;
/// Number of steps in twelve seconds. By then, the monsters have walked around the walls and reached the player.
constexpr int kCrowdSteps = 180;

/// A battle in the `CrowdTestScene`, on a single thread.
class CrowdGame {
public:
    CrowdGame() {
        Runtime::Reset();
        Jobs::UseThreads(false);
        Folders::SetApplicationData(mFolder);
        Folders::SetPersistentData(mFolder + "/data");

        // Write the content that a battle needs.
        TestContent content;
        CrowdTestScene::AddTemplates(content);
        content.Write();
        Bundles::Init();
        Assets::Init();
        AssetPaths::Put("MapInfos/_dropEntityBornPointInfo", std::make_shared<DropEntityBornPointInfo>());
        Runtime::State<CoreServices>().assetBytes = &Table;

        InitConstants();
        StartBattleManagers();
        MassEventManager::GetInstance().InitObjectPool(100, 128);
        Time::SetFixedDeltaTime(kCrowdStep);
        Time::SetMaximumDeltaTime(kCrowdStep);
        Physics::SetAutoSimulation(true);
        CrowdTestScene::Build();
    }

    ~CrowdGame() {
        FrameLoop::Shutdown();
        Runtime::Reset();
        Files::Delete(mFolder);
    }

    /// Plays a battle in which the given number of monsters follows the walking player. Calls `step` to simulate each
    /// step. Returns their average duration in seconds.
    template <class Step>
    double Play(int monsters, Step&& step) {
        FightGame& battle = *Manager::Get<FightGame>();
        battle.StartUp();
        battle.world().GetSingleEntity().RemoveComponent<InitBattleComponent>();
        battle.localPlayer = &battle.world().CreateEntity(1);
        auto& place = *battle.localPlayer->AddComponent<TransformComponent>();
        place.SetTransform(SceneObject::Create("Player"));
        for (int i = 0; i < monsters; ++i) CrowdTestScene::AddMonster(CrowdTestScene::StartOf(i));
        // Let the monsters and their physics bodies be set up before the measurement.
        for (int i = 0; i < 3; ++i) FrameLoop::RunFrame(kCrowdStep);

        const double seconds = SecondsOf([&] {
            for (int i = 0; i < kCrowdSteps; ++i) {
                place.SetPosition(CrowdTestScene::PlayerAt(kCrowdStep * static_cast<float>(i)));
                step(i);
            }
        });

        meanDistanceLeft = 0;
        for (const GameEntity& monster : PVE2MonsterDataComponent::Monsters().GetEntities())
            meanDistanceLeft += Distance(PositionOf(monster), place.GetPosition()) / monsters;
        battle.DestoryAll();
        return seconds / kCrowdSteps;
    }

    /// Average distance between the monsters and the player at the end of the last battle.
    double meanDistanceLeft = 0;

private:
    static std::optional<std::string> Table(const std::string& path) {
        if (path == "Profile/ActorInfos") return Encode(PbProtocol::ActorInfos{.infos = {CrowdTestScene::GruntRow()}});
        return path == "Profile/WeaponInfos" ? Encode(CrowdTestScene::Weapons()) : "";
    }

    const std::string mFolder = "/tmp/quillory-bench-crowd-" + std::to_string(::getpid());
};

/// Returns the average duration of a step in the navigation library's own crowd simulation. Uses the default settings
/// with the cheapest obstacle avoidance, and updates the target twice per second.
double LibraryCrowdStep(int monsters) {
    const auto mesh = Navigation::Mesh();
    dtCrowd crowd;
    crowd.init(monsters, 0.4f, const_cast<dtNavMesh*>(&mesh->Tile().mesh));

    dtObstacleAvoidanceParams cheapest = *crowd.getObstacleAvoidanceParams(0);
    cheapest.adaptiveDivs = 5;
    cheapest.adaptiveRings = 2;
    cheapest.adaptiveDepth = 1;
    crowd.setObstacleAvoidanceParams(0, &cheapest);

    const dtCrowdAgentParams agent{.radius = 0.4f,
                                   .height = 1.2f,
                                   .maxAcceleration = 8,
                                   .maxSpeed = 3,
                                   .collisionQueryRange = 4.8f,
                                   .pathOptimizationRange = 12,
                                   .separationWeight = 2,
                                   .updateFlags = DT_CROWD_ANTICIPATE_TURNS | DT_CROWD_OBSTACLE_AVOIDANCE |
                                                  DT_CROWD_OPTIMIZE_VIS | DT_CROWD_OPTIMIZE_TOPO};
    for (int i = 0; i < monsters; ++i) crowd.addAgent(Floats(CrowdTestScene::StartOf(i)), &agent);

    const auto play = [&] {
        for (int step = 0; step < kCrowdSteps; ++step) {
            const Vector3 player = CrowdTestScene::PlayerAt(kCrowdStep * static_cast<float>(step));
            const NavLocation goal = Navigation::Locate(player);
            const bool updatesTarget = step % 8 == 0;
            if (updatesTarget) {
                for (int i = 0; i < monsters; ++i) crowd.requestMoveTarget(i, goal.polygon, Floats(goal.position));
            }
            crowd.update(kCrowdStep, nullptr);
        }
    };
    return SecondsOf(play) / kCrowdSteps;
}

/// Compares our pathfinding, avoidance and movement to the navigation library's crowd simulation. Our time also
/// includes reading and writing the monsters' components.
void CrowdSteering(benchmark::State& state) {
    CrowdGame game;

    // Only run the two systems that steer the monsters.
    std::vector<ISystem*> steering;
    for (const auto& system : Crowd::World().context().systems().GetAllSystems()) {
        const std::string_view name = typeid(*system).name();
        if (name.ends_with("AIAnyPathUpdateSystemE") || name.ends_with("AIAgentsFollowJobSystemE"))
            steering.push_back(system.get());
    }
    const auto steer = [&](int) {
        for (ISystem* system : steering) dynamic_cast<IFixedExecuteSystem&>(*system).FixedExecute();
        for (ISystem* system : steering) dynamic_cast<ICleanupSystem&>(*system).Cleanup();
    };

    double ownTime = 1e9, libraryTime = 1e9;
    for (auto _ : state) {
        ownTime = std::min(ownTime, game.Play(300, steer));
        libraryTime = std::min(libraryTime, LibraryCrowdStep(300));
    }
    if (game.meanDistanceLeft > 12) state.SkipWithError("the crowd did not reach the player");
    state.counters["ratio_to_library"] = ownTime / libraryTime;
    state.counters["share_of_step"] = ownTime / 0.066;
}

/// Measures whole frames, including their fixed step and physics.
void CrowdFrame(benchmark::State& state) {
    CrowdGame game;
    size_t allocations = 0;
    const auto runFrame = [&](int step) {
        const size_t before = Allocations();
        FrameLoop::RunFrame(kCrowdStep);
        // At first, lists still grow to their final size. Only count the allocations after that.
        if (step >= kCrowdSteps / 2) allocations += Allocations() - before;
    };

    // The best time for each number of monsters. The allocations are those of the last battle, with 400 monsters.
    std::map<int, double> best{{100, 1e9}, {300, 1e9}, {400, 1e9}};
    for (auto _ : state) {
        for (auto& [monsters, seconds] : best) {
            allocations = 0;
            seconds = std::min(seconds, game.Play(monsters, runFrame));
        }
    }
    state.counters["share_of_step"] = best[300] / 0.066;
    state.counters["400_to_100"] = best[400] / best[100];
    state.counters["allocations_per_step"] = static_cast<double>(allocations) / (kCrowdSteps / 2);
}

}  // namespace

BENCHMARK(CrowdSteering)->Iterations(7)->Unit(benchmark::kMillisecond);
BENCHMARK(CrowdFrame)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
