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

    /// Waits until all loads have ended. Returns the loaded scenes, the bundles in memory and the callbacks that were
    /// called.
    std::string Outcome() {
        RunFrames(100);
        std::string text;
        for (const Scene scene : Scenes::Loaded()) text += scene.Name();
        text += " held ";
        for (const char* name : {"a", "b", "c", "hollow"}) {
            if (Bundles::Find(Format(Bundles::BUNDLENAME_SCENE, name))) text += name;
        }
        return text + " told " + std::exchange(reported, {});
    }

    SceneLoadManager* loader = nullptr;
    std::string reported;
};

TEST_F(SceneLoadManagerTest, OnlyLastSceneStaysWhenPreloadIsUsedOrCancelled) {
    for (int frames = 0; frames < 8; ++frames) {
        SCOPED_TRACE(frames);
        Preload("a");
        RunFrames(frames);
        EXPECT_FALSE(SceneObject::Find("Roota"));
        Battle("a");
        EXPECT_EQ(Outcome(), "a held a told a");

        Preload("b");
        RunFrames(frames);
        loader->ClearPreLoad();
        EXPECT_EQ(Outcome(), "a held a told ");

        Preload("a");
        RunFrames(frames);
        Preload("b");
        RunFrames(frames);
        Battle("c");
        EXPECT_EQ(Outcome(), "c held c told c");

        Battle("a");
        RunFrames(frames);
        loader->LoadScene("b", frames % 2 ? LoadSceneMode::Single : LoadSceneMode::Additive, Loaded());
        EXPECT_THAT(Outcome(), ::testing::MatchesRegex("b held b told (a|overtaken)b"));
    }
}

TEST_F(SceneLoadManagerTest, FailedLoadKeepsOtherScenes) {
    Battle("a");
    EXPECT_EQ(Outcome(), "a held a told a");
    for (const char* name : {"", "missing", "hollow"}) {
        Preload(name);
        RunFrames(1);
        Battle(name);
        EXPECT_EQ(Outcome(), "a held a told failure") << name;
        loader->LoadScene(name, LoadSceneMode::Single, Loaded(), Failed());
        EXPECT_EQ(Outcome(), "a held a told failure") << name;
        EXPECT_FALSE(TakeErrors().empty());
    }
}

}  // namespace Quillory
