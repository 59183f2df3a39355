#include <benchmark/benchmark.h>
#include <unistd.h>

#include "Timing.h"
#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/testing/TestContent.h"
#include "battle/ActorHelpers.h"
#include "battle/GameLayers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/queries/RayQueries.h"
#include "battle/testing/BattleManagers.h"
#include "battle/weapons/bullets/BulletComponent.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "core/CoreServices.h"
#include "core/events/MassEventManager.h"
#include "ecs/world/DisabledComponent.h"
#include "engine/files/Folders.h"
#include "engine/physics/Collider.h"
#include "engine/scene/FrameLoop.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

namespace {

FightGame& StartBulletGame() {
    TestContent().Bundle("bullets.vessand").Add("Rocket", "template", R"({"EffectCtrl": {}})").Write();
    Bundles::Init();
    Assets::Init();
    Runtime::State<CoreServices>().assetBytes = [](const std::string&) { return std::optional<std::string>(""); };
    InitConstants();
    FightGame& battle = StartBattleManagers();
    MassEventManager::GetInstance().InitObjectPool(100, 128);
    return battle;
}

/// Creates a floor with 60 crates and 12 actors, all below the height at which the rockets fly.
void BuildBulletRange() {
    const auto add = [](int32_t layer, const Vector3& centre, const Vector3& size) {
        SceneObject& object = SceneObject::Create("Block");
        object.SetLayer(layer);
        object.AddComponent<BoxCollider>().SetBox(centre, size);
    };
    add(BattleLayers()._groundLayer, {0, -0.5f, 0}, {200, 1, 200});
    for (int i = 0; i < 72; ++i)
        add(i < 60 ? BattleLayers()._groundLayer : BattleLayers()._player_NoCollision,
            {i % 9 * 6.0f, 0.9f, i / 9 * 6.0f}, {1, 1.8f, 1});
}

/// Measures how long a frame with 500 rockets takes, relative to the time for the rockets' physics queries alone.
void FlyBullets(benchmark::State& state) {
    constexpr int kRockets = 500;
    constexpr float kFrame = 1.0f / 30;
    const std::string folder = "/tmp/quillory-bench-bullets-" + std::to_string(::getpid());
    Runtime::Reset();
    Folders::SetApplicationData(folder);
    Folders::SetPersistentData(folder + "/data");
    FightGame& battle = StartBulletGame();
    battle.StartUp();
    BuildBulletRange();

    GameEntity& shooter = battle.world().CreateEntity();
    shooter.AddComponent<ActorDataComponent>()->Camp = 1;
    const PbProtocol::BulletInfosData row{.tblId = 1,
                                          .model_path = "Rocket",
                                          .bullet_type = PbProtocol::EBulletType_RPG,
                                          .bullet_speed = 20,
                                          .bullet_exist_time = 99};
    std::vector<GameEntity*> rockets;
    for (int i = 0; i < kRockets; ++i) {
        const Vector3 start{i * 0.1f, 2, i % 10 * 1.0f};
        rockets.push_back(CreateBullet(row, &shooter, start + Vector3::Forward(), {.shootPos = start}));
    }
    FrameLoop::RunFrame(kFrame);

    // Find out what each rocket would hit in the next frame.
    std::vector<Vector3> positions(kRockets);
    const auto makeQueries = [&] {
        const float distance = row.bullet_speed * kFrame;
        GameEntity* target = nullptr;
        for (const Vector3& position : positions)
            InAimingScope(position, Vector3::Forward(), distance, 1, &shooter, target, false);
    };

    double frameTime = 1e9, queryTime = 1e9;
    for (auto _ : state) {
        std::ranges::transform(rockets, positions.begin(),
                               [](const GameEntity* rocket) { return PositionOf(*rocket); });
        queryTime = std::min(queryTime, SecondsOf(makeQueries));
        frameTime = std::min(frameTime, SecondsOf([&] { battle.world().ExecuteSystems(); }));
    }
    if (PositionOf(*rockets[0]).z < 30 || !rockets[0]->bulletComponent()->active)
        state.SkipWithError("the rockets did not fly");
    state.counters["ratio"] = frameTime / queryTime;
    FrameLoop::Shutdown();
    Runtime::Reset();
    Files::Delete(folder);
}

BENCHMARK(FlyBullets)->Iterations(60);

}  // namespace

}  // namespace Quillory
