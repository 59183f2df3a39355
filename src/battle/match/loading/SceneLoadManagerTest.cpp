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

    /// Starts to load a scene that may be needed soon.
    void Preload(const char* name) { Manager::Get<CoroutineManager>()->StartCoroutine(loader->PreLoadScene(name)); }
    /// Starts to load the scene of a battle, which replaces the other scenes.
    void LoadForBattle(const char* name) {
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

    /// Runs until all loads have ended. Only returns the callbacks since the last call.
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

/// Another scene is requested while one is loading. This takes several frames, so each test runs for all numbers of
/// frames between the two requests. In the beginning, scene "a" is loaded.
class SceneRequestTest : public SceneLoadManagerTest, public ::testing::WithParamInterface<int> {
protected:
    SceneRequestTest() {
        LoadForBattle("a");
        WaitForAllLoads();
    }
    void Wait() { RunFrames(GetParam()); }

    int frames = 0;
};
INSTANTIATE_TEST_SUITE_P(Frames, SceneRequestTest, ::testing::Range(0, 8));

TEST_P(SceneRequestTest, PreloadedSceneIsShownWhenBattleStarts) {
    Preload("b");
    Wait();
    EXPECT_FALSE(SceneObject::Find("Rootb")) << "a preloaded scene should not be active yet";
    LoadForBattle("b");
    EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "b", .bundles = "b", .callbacks = "b"}));
}

TEST_P(SceneRequestTest, CancelledPreloadChangesNothing) {
    Preload("b");
    Wait();
    loader->ClearPreLoad();
    EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "a", .bundles = "a", .callbacks = ""}));
}

TEST_P(SceneRequestTest, UnusedPreloadsAreReleased) {
    Preload("a");
    Wait();
    Preload("b");
    Wait();
    LoadForBattle("c");
    EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "c", .bundles = "c", .callbacks = "c"}));
}

TEST_P(SceneRequestTest, LaterSceneReplacesEarlierOne) {
    LoadForBattle("c");
    Wait();
    const LoadSceneMode mode = GetParam() % 2 == 1 ? LoadSceneMode::Single : LoadSceneMode::Additive;
    loader->LoadScene("b", mode, Loaded());
    // Scene c may already have been loaded. If not, its load fails, because scene b has overtaken it.
    EXPECT_THAT(WaitForAllLoads(), ::testing::AnyOf(Outcome{.scenes = "b", .bundles = "b", .callbacks = "cb"},
                                                    Outcome{.scenes = "b", .bundles = "b", .callbacks = "overtakenb"}));
}

TEST_P(SceneRequestTest, PlayerCanReturnToPreviousScene) {
    // Make both requests during a frame, as the game's stages do. The bundle of scene a is still in memory, so it is
    // available earlier than that of scene c.
    FrameLoop::Add(FrameStage::Devices, {this, [this] {
                                             if (frames == 0) LoadForBattle("c");
                                             if (frames == GetParam())
                                                 loader->LoadScene("a", LoadSceneMode::Additive, Loaded());
                                             ++frames;
                                         }});
    EXPECT_THAT(WaitForAllLoads(), ::testing::AnyOf(Outcome{.scenes = "a", .bundles = "a", .callbacks = "ca"},
                                                    Outcome{.scenes = "a", .bundles = "a", .callbacks = "overtakena"}));
}

TEST_F(SceneLoadManagerTest, FailedLoadKeepsOtherScenes) {
    LoadForBattle("a");
    EXPECT_EQ(WaitForAllLoads(), (Outcome{.scenes = "a", .bundles = "a", .callbacks = "a"}));
    // These scenes can't be loaded. The bundle of "hollow" exists, but doesn't contain a scene.
    const Outcome failed{.scenes = "a", .bundles = "a", .callbacks = "failure"};
    for (const char* name : {"", "missing", "hollow"}) {
        Preload(name);
        RunFrames(1);
        LoadForBattle(name);
        EXPECT_EQ(WaitForAllLoads(), failed) << name;
        loader->LoadScene(name, LoadSceneMode::Single, Loaded(), Failed());
        EXPECT_EQ(WaitForAllLoads(), failed) << name;
        EXPECT_FALSE(TakeErrors().empty());
    }
}

}  // namespace Quillory
