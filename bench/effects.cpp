/*
 * Measures how much the effect pool saves compared to instantiating and destroying an effect each
 * time. The benchmark first writes a small asset bundle into a temporary folder and supplies the
 * effect tables from memory, then starts the managers that play effects. Each iteration times one
 * round with the pool and one without, and the ratio of the fastest rounds is reported.
 */
#include <benchmark/benchmark.h>
#include <unistd.h>

#include "Timing.h"
#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "assets/pools/AssetPoolManager.h"
#include "assets/testing/TestContent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/effects/EffectLevelManager.h"
#include "core/CoreServices.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/files/Folders.h"
#include "engine/scene/FrameLoop.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/ProfileManager.h"
#include "render/effects/GlobalParticlePoolManager.h"

namespace Quillory {

namespace {

const std::string kHitEffect = "Prefab/GFX/Hit";

// Stands in for the table files. The row in `EffectLevel` refers to the row in `EffectType` by
// `typeId` 1, and its name has to match the path that the benchmark plays.
std::optional<std::string> EffectTable(const std::string& path) {
    PbProtocol::EffectType types{.infos = {{.tblId = 1}}};
    types.infos[0].lowQuality.Make().values = {1, 1, 100, 48};
    const PbProtocol::EffectLevel rows{.infos = {{.tblId = 1, .effectName = kHitEffect, .typeId = 1}}};
    return path == "Profile/EffectType" ? Encode(types) : path == "Profile/EffectLevel" ? Encode(rows) : "";
}

/// Compares playing the sample game's hit effect from the manager's pool to creating a new copy each time.
void PlayPooledEffect(benchmark::State& state) {
    // The process ID keeps simultaneous runs from sharing a folder.
    const std::string folder = "/tmp/quillory-bench-effects-" + std::to_string(::getpid());
    Runtime::Reset();
    Folders::SetApplicationData(folder);
    Folders::SetPersistentData(folder + "/data");
    TestContent content;
    content.Bundle("effects.vessand");
    // The paths are relative to the working directory, and `value()` throws if a template can't be
    // read.
    for (const std::string& path : {kHitEffect, std::string("Prefab/GFX/Batched/Sparks")})
        content.Add(path, "template", Files::Read("content/" + path + ".prefab").value());
    content.Write();
    Bundles::Init();
    Assets::Init();
    // Has to be set before the managers are initialized, so that tables loaded during `Init`
    // already come from here.
    Runtime::State<CoreServices>().assetBytes = &EffectTable;

    auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
    managers.RegisterManager<ProfileManager>("global");
    managers.RegisterManager<AssetPoolManager>("global");
    managers.RegisterManager<EffectLevelManager>("global");
    managers.Init();
    GlobalParticlePoolManager::CreateSingleton();
    EffectLevelManager& effects = *EffectLevelManager::sharedInstance();
    const auto model = AssetPaths::Load<ObjectTemplate>(kHitEffect);

    // Both variants prepare the effect in the same way, so they differ only in how they obtain and
    // give up the object.
    const auto start = [](const SceneObject& effect) {
        auto& ctrl = *effect.GetComponent<EffectCtrl>();
        ctrl.InitLogicData(-1, false, 1);
        ctrl.Init(kHitEffect, false);
    };
    // Each round plays 20 effects, as many as a busy frame.
    const auto secondsOf = [](auto&& use) {
        // Only the 20 uses are timed. The pool update and the frame that follow stay outside the
        // measurement.
        const double seconds = SecondsOf([&] {
            for (int i = 0; i < 20; ++i) use();
        });
        GlobalParticlePoolManager::Instance()->UpdateInEditorMode(1);
        FrameLoop::RunFrame(0.01f);
        return seconds;
    };
    const auto playPooled = [&] {
        SceneObject* effect = effects.AddEffect(kHitEffect, nullptr, {1, 2, 3}, Vector3::Up());
        start(*effect);
        // Returns the effect before the next use, so the 20 uses follow one another and never
        // overlap.
        effects.RemoveEffect(kHitEffect, effect);
    };
    const auto playNew = [&] {
        SceneObject& effect = model->Instantiate();
        start(effect);
        // Destroys the object within the timed section, so that the cost isn't put off until the
        // frame afterwards.
        effect.DestroyImmediate();
    };

    double pooledTime = 1e9, newTime = 1e9;
    for (auto _ : state) {
        pooledTime = std::min(pooledTime, secondsOf(playPooled));
        newTime = std::min(newTime, secondsOf(playNew));
    }
    // A value below 1 means that the pool is faster.
    state.counters["ratio"] = pooledTime / newTime;
    FrameLoop::Shutdown();
    Runtime::Reset();
    // Comes last, after the engine has shut down and its state is reset.
    Files::Delete(folder);
}

BENCHMARK(PlayPooledEffect)->Iterations(2000);

}  // namespace

}  // namespace Quillory
