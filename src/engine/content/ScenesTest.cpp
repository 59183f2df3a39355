#include "engine/content/Scenes.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/scene/SceneTest.h"

namespace Quillory {

class ScenesTest : public SceneTest {
protected:
    ScenesTest() {
        Scenes::SetFinder([](const std::string& name) {
            const std::string text =
                R"({"objects": [{"name": ")" + name + R"( root", "children": [{"name": "child"}]}]})";
            return name == "Nowhere" ? nullptr : SceneTemplate::Parse(text, name);
        });
    }
    /// Returns the names of the loaded scenes. The active one is marked with an asterisk.
    static std::string Names() {
        std::string names;
        for (const Scene& scene : Scenes::Loaded()) names += scene.Name() + (scene == Scenes::Active() ? "* " : " ");
        return names;
    }
    Scene Load(const std::string& name, LoadSceneMode mode) {
        const auto load = Scenes::LoadAsync(name, mode);
        RunFrames(2);
        EXPECT_TRUE(load->Done());
        return load->GetScene();
    }
};

TEST_F(ScenesTest, HeldSceneWaitsWhileAnotherIsLoadedAndUnloaded) {
    const Ref<SceneObject> first = &SceneObject::Create("first");
    SceneObject::Create("kept").DontDestroyOnLoad();
    const auto held = Scenes::LoadAsync("Desert");
    held->allowSceneActivation = false;
    const Scene forest = Load("Forest", LoadSceneMode::Additive);
    RunFrames(5);
    EXPECT_EQ(held->Progress(), 0.9f);
    EXPECT_EQ(Scenes::Find("Desert"), held->GetScene());
    EXPECT_FALSE(SceneObject::Find("Desert root"));
    EXPECT_EQ(Names(), "Entry* Forest ");

    // Objects created now belong to the forest, and are destroyed with it.
    Scenes::SetActive(forest);
    const Ref<SceneObject> late = &SceneObject::Create("late");
    EXPECT_EQ(forest.Roots().size(), 2u);
    const auto unload = Scenes::UnloadAsync(forest);
    EXPECT_FALSE(unload->Done());
    RunFrames(1);
    EXPECT_TRUE(unload->Done() && first && !late && !forest);
    EXPECT_EQ(Names(), "Entry* ");

    // The held scene replaces all others.
    held->allowSceneActivation = true;
    RunFrames(1);
    EXPECT_EQ(Names(), "Desert* ");
    EXPECT_TRUE(!first && SceneObject::Find("kept") && SceneObject::Find("Desert root"));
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
    Add("root", root).reactions["destroy"] = [&] {
        child->SetParent(nullptr);
        SceneObject::Create("ghost");
        Scenes::UnloadAsync(old);
    };
    Scenes::UnloadAsync(old);
    Scenes::UnloadAsync(old);
    RunFrames(2);
    EXPECT_FALSE(child);
    EXPECT_EQ(again.Roots().size(), 2u) << "the ghost should be in the remaining scene, next to its root";

    Scenes::UnloadAsync(again);
    RunFrames(1);
    const Ref<SceneObject> homeless = &SceneObject::Create("homeless");
    Load("Forest", LoadSceneMode::Single);
    EXPECT_FALSE(homeless);
}

}  // namespace Quillory
