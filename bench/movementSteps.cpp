#include <benchmark/benchmark.h>

#include "Timing.h"
#include "battle/GameLayers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/movement/RigibodyComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/movement/VelocityComponent.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/movement/simulation/ClientMoveListComponent.h"
#include "battle/movement/simulation/ClientPredictionSystem.h"
#include "battle/movement/simulation/ClientSimulateMoveSystem.h"
#include "battle/movement/simulation/LocalPlayerSnapshotComponent.h"
#include "battle/testing/BattleManagers.h"
#include "core/CoreServices.h"
#include "engine/physics/Physics.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

constexpr int kReplayedMoves = 16;
constexpr Vector3 kWalkStart{1, 0, 1};

void AddWalkBlock(const Vector3& middle, const Vector3& size) {
    SceneObject& block = SceneObject::Create("Block");
    block.SetLayer(Layers::NameToLayer("Ground"));
    block.AddComponent<BoxCollider>().SetBox(middle, size);
}

/// Creates a player on a floor with a hundred crates.
GameEntity& MakeWalker() {
    Time::SetFixedDeltaTime(1.0f / 15);
    Runtime::State<CoreServices>().assetBytes = [](const std::string&) { return std::optional(std::string()); };
    InitConstants();
    FightGame& battle = StartBattleManagers();

    // The crates stand in ten rows, at a distance of 8 metres.
    AddWalkBlock({0, -1, 0}, {100, 2, 100});
    for (int i = 0; i < 100; ++i) AddWalkBlock(Vector3(i % 10 * 8 - 40, 0.5f, i / 10 * 8 - 36), Vector3::One());

    GameEntity& player = battle.world().CreateEntity(1);
    player.AddComponent(std::vector{IndexOf<TransformComponent>, IndexOf<RigibodyComponent>, IndexOf<VelocityComponent>,
                                    IndexOf<ForwardComponent>, IndexOf<StateComponent>, IndexOf<InputComponent>,
                                    IndexOf<InputStateComponent>, IndexOf<ClientMoveListComponent>,
                                    IndexOf<LocalPlayerSnapshotComponent>});
    SceneObject& model = SceneObject::Create("Player");
    model.SetLayer(Layers::NameToLayer("Player_NoCollision"));
    model.AddComponent<CapsuleCollider>();
    player.transformComponent()->SetTransform(model);
    player.rigibodyComponent()->SetRigidbody(&model.AddComponent<Rigidbody>());
    player.rigibodyComponent()->SetKinematic(true);
    player.velocityComponent()->SetMultiply_velocity({5, 5, 5});
    return player;
}

void WalkDiagonally(GameEntity& player) {
    ClientMoveListComponent& moves = *player.clientMoveListComponent();
    moves.Clear();
    player.rigibodyComponent()->SetPosition(kWalkStart);
    for (int step = 1; step <= kReplayedMoves; ++step) {
        const Move move{.MoveDir = {0.71f, 0.71f}, .ActiveActionID = PbProtocol::ESAT_Normal, .Timestamp = float(step)};
        ClientSimulateMoveSystem::ExecuteCmd(*moves.AddMove(move), player);
    }
}

/// Makes the same seven physics queries for each step as `WalkDiagonally`, but without any other work.
void QueryAlongWalk() {
    std::array<RaycastHit, 8> hits;
    std::array<Ref<Collider>, 8> colliders;
    const auto& layers = BattleLayers();
    // The ends of the player's capsule, relative to its position.
    const Vector3 lower{0, 0.3f, 0}, upper{0, 0.78f, 0};
    const Vector3 stride{0.247f, 0, 0.247f};
    for (int step = 0; step < kReplayedMoves; ++step) {
        const Vector3 from = kWalkStart + stride * float(step), to = from + stride;
        // The movement is checked separately along each axis, so that the player can slide along walls.
        for (const Vector3& axis : {Vector3::Right(), Vector3::Forward()}) {
            Physics::Raycast(from + lower, Vector3::Down(), 30, {layers._obstacleMask}, &hits[0]);
            Physics::CapsuleCastNonAlloc(from + lower, from + upper, 0.1f, axis, hits, 0.347f, {layers._barrierMask});
        }
        Physics::SphereCastNonAlloc(to + Vector3{0, 0.5f, 0}, 0.1f, Vector3::Down(), hits, 30.1f,
                                    {layers._obstacleMask});
        for (const Vector3& at : {from, to}) {
            Physics::OverlapCapsuleNonAlloc(at + lower, at + upper, 0.1f, colliders, {layers._barrierMask});
        }
    }
}

/// Compares simulating the player's steps to making only their physics queries. Also measures how many steps could be
/// simulated in the time that it takes to correct the player's position.
void SimulateSteps(benchmark::State& state) {
    Runtime::Reset();
    Debug::SetConsoleOutput(false);
    GameEntity& player = MakeWalker();

    // According to the server, the walk started at a slightly different position. To correct this, all steps are
    // simulated again from there.
    const Vector3 correctedStart = kWalkStart + Vector3{0.05f, 0, 0};
    player.localPlayerSnapshotComponent()->SyncedServerActorState.kPos = correctedStart;

    double walkTime = 1e9, correctionTime = 1e9, queryTime = 1e9;
    for (auto _ : state) {
        walkTime = std::min(walkTime, SecondsOf([&] { WalkDiagonally(player); }));
        correctionTime = std::min(correctionTime, SecondsOf([&] { ClientPredictionSystem::DoPrediction(player); }));
        queryTime = std::min(queryTime, SecondsOf(QueryAlongWalk));
    }
    const Vector3 expected = correctedStart + Vector3{0.2475f, 0, 0.2475f} * kReplayedMoves;
    if (Distance(player.transformComponent()->GetPosition(), expected) > 0.02f)
        state.SkipWithError("the player moved to the wrong position");
    state.counters["ratio"] = walkTime / queryTime;
    state.counters["steps per correction"] = correctionTime / walkTime * kReplayedMoves;
    FrameLoop::Shutdown();
    Runtime::Reset();
    Debug::SetConsoleOutput(true);
}

BENCHMARK(SimulateSteps)->Iterations(2000);

}  // namespace

}  // namespace Quillory
