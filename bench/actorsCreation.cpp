/*
 * Measures how much the battle code adds to the bare cost of creating actor models. CreateActors
 * sets the folders, starts a battle on generated content, then delivers one prepared list of
 * actors per iteration and afterwards instantiates the same templates directly. The fastest time
 * of each kind is kept, and their quotient is the result. Both sides must create the same models,
 * so the templates, the table row and the message have to agree.
 */
#include <benchmark/benchmark.h>
#include <unistd.h>

#include "Timing.h"
#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/testing/TestContent.h"
#include "battle/GameLayers.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/testing/BattleManagers.h"
#include "core/CoreServices.h"
#include "core/events/MassEventManager.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "net/NetManager.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

constexpr int kActors = 100;
// The first path is the row's `model_path`, the second its `renderModel_path`. Each actor needs
// one of each, so 100 actors mean 200 instantiated templates.
constexpr const char* kActorModels[] = {"Actor/Logic", "Actor/Shell"};

/// Returns the template of an actor's visible model, with the nodes that the battle code looks up, a name and five
/// billboards.
std::string ActorShell() {
    std::string boards;
    for (const std::string name : {"Back", "Friend", "Enemy", "Shield", "Trail"}) {
        // Each entry starts with a comma because it follows the "Name" child in the list below.
        // The names must match the last part of paths such as "Info/Back" in `ActorView`.
        boards += R"(, {"name": ")" + name + R"(", "MeshRenderer": {"mesh": "Builtin/Quad"}, "BillboardAtlas": {}})";
    }
    return R"({"ActorView": {"_playerInfoRootRotation": "Info", "_playerName": "Info/Name", "_background": "Info/Back",
        "_hpBar": "Info/Friend", "_bloodUpdate": "Info/Friend", "_enemyBar": "Info/Enemy",
        "_enemyBloodUpdate": "Info/Enemy", "_spBar": "Info/Shield", "_spUpdate": "Info/Shield",
        "_damageBar": "Info/Trail", "_damageUpdate": "Info/Trail"},
        "children": [{"name": "ModelNode"}, {"name": "MiddleNode"}, {"name": "BehindKillCamera"},
        {"name": "Info", "PlayerInfoRotation": {}, "children": [{"name": "Name", "SceneText": {}})" +
           boards + "]}]}";
}

// Expects the folders to be set already. The bundle is written before `Bundles::Init` and
// `Assets::Init` run.
FightGame& StartActorGame() {
    TestContent()
        .Bundle("actors.vessand")
        .Add(kActorModels[0], "template",
             R"({"Rigidbody": {"kinematic": true}, "CapsuleCollider": {}, "children": [{"name": "Middle"}]})")
        .Add(kActorModels[1], "template", ActorShell())
        .Write();
    Bundles::Init();
    Assets::Init();
    Runtime::State<CoreServices>().assetBytes = [](const std::string& path) -> std::optional<std::string> {
        // The only row has `tblId` 1, which is the `actorTblId` that `ActorList` gives to every
        // actor.
        const ActorInfos rows{
            .infos = {
                {.tblId = 1, .actor_type = 1, .model_path = kActorModels[0], .renderModel_path = kActorModels[1]}}};
        return path == "Profile/ActorInfos" ? Encode(rows) : "";
    };
    InitConstants();
    FightGame& battle = StartBattleManagers();
    MassEventManager::GetInstance().InitObjectPool(100, 128);
    return battle;
}

/// Returns the message with which the server introduces the actors of a battle.
AnyMessage ActorList() {
    auto list = ProtoFactory::Get<Battle2CActorInfoNotify>();
    list->sceneStatus = 9;
    // Indices run from 1 to `kActors`, so `CreateActors` can look up the last actor with
    // `FindEntity(kActors)`.
    for (int32_t index = 1; index <= kActors; ++index) {
        ActorInfo& info = list->actorInfoList.Add();
        info.index = index;
        // The remainder alternates the camps: actor 1 gets camp 1, actor 2 gets camp 0.
        info.actorBaseData.Make() = {
            .camp = index % 2, .actorTblId = 1, .actorName = "Somebody", .actorItemId = 1, .actorType = 1};
        // Spreads the actors along one axis, from 200 to 20,000, so that no two share a position.
        info.posData.Make().pos.Make().x = index * 200;
        info.actorStatus.Make().status = 1;
        for (int32_t type = 1; type <= 10; ++type)
            info.propertyData.Add() = {.propertyType = type, .now = 1000, .maxValue = 1000};
    }
    return list;
}

/// Compares the time to process a list of actors to the time to create only their models. The pools are empty, so all
/// models are created in both cases. Excludes the physics bodies, which are created one step later.
void CreateActors(benchmark::State& state) {
    const std::string folder = "/tmp/quillory-bench-actors-" + std::to_string(::getpid());
    // The reset comes before the folders are chosen, because they must be set again after it.
    Runtime::Reset();
    Folders::SetApplicationData(folder);
    Folders::SetPersistentData(folder + "/data");
    FightGame& battle = StartActorGame();

    const AnyMessage list = ActorList();
    const auto processList = [&] {
        NetManager::Instance().Deliver(MSGID_BATTLE2C_ACTORIFNO_NOTIFY, list, BattleService);
    };
    std::vector<SceneObject*> models;
    // Loads each template once, but instantiates it for each actor. The pointers are kept so that
    // destroying the models isn't part of the measured time.
    const auto createModels = [&] {
        for (const char* path : kActorModels) {
            const auto model = AssetPaths::Load<ObjectTemplate>(path);
            for (int i = 0; i < kActors; ++i) models.push_back(&model->Instantiate());
        }
    };

    // Start values far above a real duration, so the first measurement replaces them.
    double processingTime = 1e9, creationTime = 1e9;
    for (auto _ : state) {
        battle.StartUp();
        processingTime = std::min(processingTime, SecondsOf(processList));
        // If the last actor or its view is missing, less work was timed and the ratio would look
        // too good. `SkipWithError` doesn't leave the loop body, so the cleanup below still runs.
        const GameEntity* last = battle.world().FindEntity(kActors);
        if (!last || !last->renderTransformComponent()->actorView) state.SkipWithError("the actors were not created");
        battle.DestoryAll();
        // Empties the pools, so that the next iteration creates its models again instead of
        // borrowing them.
        AssetPoolManager::Instance()->ReleaseMemory();

        creationTime = std::min(creationTime, SecondsOf(createModels));
        // The exchange leaves `models` empty, so the next iteration can't destroy the same objects
        // twice.
        for (SceneObject* model : std::exchange(models, {})) model->DestroyImmediate();
        FrameLoop::RunFrame(0.01f);
    }
    // For example, 30 ms of processing against 20 ms of creation gives 1.5.
    state.counters["ratio"] = processingTime / creationTime;
    FrameLoop::Shutdown();
    Runtime::Reset();
    // The data folder lies inside this one, so a single deletion removes both.
    Files::Delete(folder);
}

BENCHMARK(CreateActors)->Iterations(30);

}  // namespace

}  // namespace Quillory
