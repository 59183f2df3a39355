#include "battle/match/loading/SceneLoadManager.h"

#include "assets/Bundles.h"
#include "assets/testing/AssetTest.h"
#include "core/managers/SimpleMgrContainer.h"
#include "core/tasks/CoroutineManager.h"

namespace Quillory {

class SceneLoadManagerTest : public AssetTest {
protected:
    SceneLoadManagerTest() {
        TestContent content;
        for (const char* name : {"a", "b", "c"}) {
            content.Bundle(Format(Bundles::BUNDLENAME_SCENE, name))
                .AddHidden(name, "scene", Format(R"({{"objects": [{{"name": "Root{0}"}}]}})", name));
        }
        content.Bundle(Format(Bundles::BUNDLENAME_SCENE, "hollow")).Write();
        StartAssets();
        SceneObject::Find("Assets")->DontDestroyOnLoad();
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.Object().DontDestroyOnLoad();
        managers.RegisterManager<CoroutineManager>("global");
        managers.RegisterManager<SceneLoadManager>("global");
        managers.Init();
        loader = Manager::Get<SceneLoadManager>();
    }

    void Preload(const char* name) { Manager::Get<CoroutineManager>()->StartCoroutine(loader->PreLoadScene(name)); }
    void Battle(const char* name) {
        Manager::Get<CoroutineManager>()->StartCoroutine(loader->LoadBattleScene(name, Loaded(), Failed()));
    }
    SceneLoadManager::LoadedCallback Loaded() {
        return {this, [this](Scene scene, LoadSceneMode) { reported += scene.Name(); }};
    }
    SceneLoadManager::FailedCallback Failed() {
        return {this, [this](bool isSuperseded) { reported += isSuperseded ? "overtaken" : "failure"; }};
    }

    struct Outcome {
        /// Names of the loaded scenes, and of those whose bundles are in memory.
        std::string scenes, bundles;
        /// The callbacks that were called: the scene's name for `Loaded`, "failure" or "overtaken" for `Failed`.
        std::string callbacks;

        bool operator==(const Outcome&) const = default;
        friend void PrintTo(const Outcome& outcome, std::ostream* out) {
            *out << "scenes \"" << outcome.scenes << "\", bundles \"" << outcome.bundles << "\", callbacks \""
                 << outcome.callbacks << "\"";
        }
    };

    Outcome WaitForAllLoads() {
        RunFrames(100);
        Outcome outcome{.callbacks = std::exchange(reported, {})};
        for (const Scene scene : Scenes::Loaded()) outcome.scenes += scene.Name();
        for (const char* name : {"a", "b", "c", "hollow"}) {
            if (Bundles::Find(Format(Bundles::BUNDLENAME_SCENE, name))) outcome.bundles += name;
        }
        return outcome;
    }

    SceneLoadManager* loader = nullptr;
    std::string reported;
};

TEST_F(SceneLoadManagerTest, OnlyLastSceneStaysWhenPreloadIsUsedOrCancelled) {
    // A load takes several frames. Try all times at which the next request can arrive.
    for (int frames = 0; frames < 8; ++frames) {
        SCOPED_TRACE(frames);

        // A preload that the battle uses.
        Preload("a");
        RunFrames(frames);
        EXPECT_FALSE(SceneObject::Find("Roota")) << "a preloaded scene should not be active yet";
        Battle("a");
        EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "a", .bundles = "a", .callbacks = "a"}));

        // A cancelled preload.
        Preload("b");
        RunFrames(frames);
        loader->ClearPreLoad();
        EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "a", .bundles = "a", .callbacks = ""}));

        // Two preloads that aren't used.
        Preload("a");
        RunFrames(frames);
        Preload("b");
        RunFrames(frames);
        Battle("c");
        EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "c", .bundles = "c", .callbacks = "c"}));

        // Another scene is requested during a load. Scene a may have been loaded before this. If not, its load fails,
        // because scene b has overtaken it.
        Battle("a");
        RunFrames(frames);
        const LoadSceneMode mode = frames % 2 == 1 ? LoadSceneMode::Single : LoadSceneMode::Additive;
        loader->LoadScene("b", mode, Loaded());
        EXPECT_THAT(WaitForAllLoads(),
                    ::testing::AnyOf(Outcome{.scenes = "b", .bundles = "b", .callbacks = "ab"},
                                     Outcome{.scenes = "b", .bundles = "b", .callbacks = "overtakenb"}));
    }
}

TEST_F(SceneLoadManagerTest, FailedLoadKeepsOtherScenes) {
    Battle("a");
    EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "a", .bundles = "a", .callbacks = "a"}));
    // These scenes can't be loaded. The bundle of "hollow" exists, but doesn't contain a scene.
    const Outcome failed{.scenes = "a", .bundles = "a", .callbacks = "failure"};
    for (const char* name : {"", "missing", "hollow"}) {
        Preload(name);
        RunFrames(1);
        Battle(name);
        EXPECT_EQ(WaitForAllLoads(), failed) << name;
        loader->LoadScene(name, LoadSceneMode::Single, Loaded(), Failed());
        EXPECT_EQ(WaitForAllLoads(), failed) << name;
        EXPECT_FALSE(TakeErrors().empty());
    }
}

}  // namespace Quillory
