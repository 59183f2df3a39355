#include "engine/content/Scenes.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/scene/SceneTest.h"

namespace Quillory {

using ::testing::ElementsAre;

class ScenesTest : public SceneTest {
protected:
    /// Each scene contains an object such as "Desert root", with a child.
    ScenesTest() {
        Scenes::SetFinder([](const std::string& name) {
            const std::string text =
                R"({"objects": [{"name": ")" + name + R"( root", "children": [{"name": "child"}]}]})";
            return name == "Nowhere" ? nullptr : SceneTemplate::Parse(text, name);
        });
    }
    /// Returns the names of the loaded scenes, such as "Forest" or "Forest (active)".
    static std::vector<std::string> LoadedNames() {
        std::vector<std::string> names;
        for (const Scene& scene : Scenes::Loaded())
            names.push_back(scene.Name() + (scene == Scenes::Active() ? " (active)" : ""));
        return names;
    }
    Scene Load(const std::string& name, LoadSceneMode mode) {
        const auto load = Scenes::LoadAsync(name, mode);
        RunFrames(2);
        EXPECT_TRUE(load->Done());
        return load->GetScene();
    }
};

// At the start of the game, there is an empty scene, "Entry".

TEST_F(ScenesTest, HeldSceneWaitsWhileAnotherIsLoadedAndUnloaded) {
    const auto held = Scenes::LoadAsync("Desert");
    held->allowSceneActivation = false;
    const Scene forest = Load("Forest", LoadSceneMode::Additive);
    RunFrames(5);
    EXPECT_EQ(held->Progress(), SceneOperation::kReady);
    EXPECT_EQ(Scenes::Find("Desert"), held->GetScene());
    EXPECT_FALSE(SceneObject::Find("Desert root"));
    EXPECT_THAT(LoadedNames(), ElementsAre("Entry (active)", "Forest"));
    Scenes::UnloadAsync(forest);
    RunFrames(1);
    EXPECT_THAT(LoadedNames(), ElementsAre("Entry (active)"));

    held->allowSceneActivation = true;
    RunFrames(1);
    EXPECT_THAT(LoadedNames(), ElementsAre("Desert (active)"));
    EXPECT_TRUE(SceneObject::Find("Desert root"));
}

TEST_F(ScenesTest, NewObjectsBelongToActiveSceneAndAreDestroyedWithIt) {
    const Ref<SceneObject> first = &SceneObject::Create("first");
    const Scene forest = Load("Forest", LoadSceneMode::Additive);
    Scenes::SetActive(forest);
    const Ref<SceneObject> late = &SceneObject::Create("late");
    EXPECT_EQ(forest.Roots().size(), 2u);

    const auto unload = Scenes::UnloadAsync(forest);
    EXPECT_FALSE(unload->Done());
    RunFrames(1);
    EXPECT_TRUE(unload->Done());
    EXPECT_FALSE(forest);
    EXPECT_FALSE(late);
    EXPECT_TRUE(first) << "this object belongs to \"Entry\"";
}

TEST_F(ScenesTest, SingleSceneReplacesAllObjectsExceptKeptOnes) {
    const Ref<SceneObject> first = &SceneObject::Create("first");
    SceneObject::Create("kept").DontDestroyOnLoad();
    Load("Desert", LoadSceneMode::Single);
    EXPECT_FALSE(first);
    EXPECT_TRUE(SceneObject::Find("kept"));
}

TEST_F(ScenesTest, MissingSceneEndsItsOperationAndKeepsObjects) {
    const Ref<SceneObject> object = &SceneObject::Create("object");
    EXPECT_FALSE(Load("Nowhere", LoadSceneMode::Single));
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(object && !Scenes::Find("Nowhere"));
    EXPECT_TRUE(Scenes::UnloadAsync({})->Done());
}

TEST_F(ScenesTest, DistinguishesScenesWithSameNameWhateverCallbacksDo) {
    const Scene old = Load("Desert", LoadSceneMode::Single), again = Load("Desert", LoadSceneMode::Additive);
    ASSERT_NE(old, again);
    SceneObject& root = *old.Roots().at(0);
    const Ref<Transform> child = root.GetTransform().Find("child");
    // While the old scene is being unloaded, a callback detaches the child, which stays in that scene. It also creates
    // an object. New objects belong to the active scene, which is the remaining one by now. Unloading the old scene
    // again must have no effect.
    Add("root", root).reactions["destroy"] = [&] {
        child->SetParent(nullptr);
        SceneObject::Create("ghost");
        Scenes::UnloadAsync(old);
    };
    Scenes::UnloadAsync(old);
    Scenes::UnloadAsync(old);
    RunFrames(2);
    EXPECT_FALSE(child);
    EXPECT_EQ(again.Roots().size(), 2u) << "should contain its own root and \"ghost\"";
}

TEST_F(ScenesTest, ObjectCreatedWithoutSceneIsDestroyedWithNextChangeOfScenes) {
    Scenes::UnloadAsync(Load("Desert", LoadSceneMode::Single));
    RunFrames(1);
    const Ref<SceneObject> homeless = &SceneObject::Create("homeless");
    Load("Forest", LoadSceneMode::Single);
    EXPECT_FALSE(homeless);
}

}  // namespace Quillory
