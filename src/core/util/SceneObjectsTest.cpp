/*
 * Checks the lookup, creation and destruction of scene objects on a small tree that is built anew
 * for each test. Objects are compared by address, since two of them share a name. Tests of
 * deferred destruction call `RunFrames`, because its effect shows only once a frame has ended.
 */
#include "core/util/SceneObjects.h"

#include "engine/scene/ComponentClass.h"
#include "engine/testing/GameTest.h"
#include "engine/text/Text.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

using namespace ::testing;

namespace {

class Lamp : public Component {};
// Deliberately not registered: it can be found by the name "Lamp" only through its base class.
class RedLamp final : public Lamp {};

// Lets a search for "Lamp" return null while there is none; for an unregistered name it would
// throw.
REGISTER_COMPONENT(Lamp)

}  // namespace

class SceneObjectsTest : public GameTest {
protected:
    SceneObject& Make(const char* name, SceneObject* parent = nullptr) {
        return SceneObject::Create(name, parent ? &parent->GetTransform() : nullptr);
    }

    // The objects below `root` are `first`, which contains `deep`, `second` and `near`.
    SceneObject& root = Make("root");
    // Members are initialized in the order of their declaration, so a parent has to be declared
    // before its children. The order also determines that `first` and its child come before `near`
    // in a depth-first search.
    SceneObject& first = Make("first", &root);
    SceneObject& deep = Make("same", &first);
    SceneObject& second = Make("second", &root);
    SceneObject& near = Make("same", &root);
};

TEST_F(SceneObjectsTest, FindsNodes) {
    EXPECT_EQ(Util::GetFullPath(&deep), "root/first/same");
    EXPECT_EQ(Util::GetFullPath(static_cast<SceneObject*>(nullptr)), "null");
    EXPECT_EQ(Util::Child(&root, "first/same"), &deep);
    EXPECT_EQ(Util::Child(&root, "none"), nullptr);
    // The path starts at `root`, the parent of `second`, not at `second` itself.
    EXPECT_EQ(Util::Peer(&second, "first/same"), &deep);
    EXPECT_THROW(Util::Peer(&root, "first"), Error);
    EXPECT_EQ(Util::FindDescendant_BFS(&root, "same"), &near) << "should find the nearest, not the first in depth";
    EXPECT_EQ(Util::FindDescendant_BFS(&root, "root"), &root);
    EXPECT_EQ(Util::FindDescendant_BFS(&root, "none"), nullptr);
}

TEST_F(SceneObjectsTest, AddReplacesComponentOfSameClass) {
    Text* old = Util::Add<Text>(&deep);
    EXPECT_EQ(Util::Get<Text>(&root, "first/same"), old);
    Text* added = Util::Add<Text>(&deep);
    // Until the frame ends, `old` is still on the object beside `added`.
    RunFrames(1);
    EXPECT_THAT(deep.GetComponents<Text>(), ElementsAre(added));
}

TEST_F(SceneObjectsTest, FindsNoComponentAtUnknownPath) {
    EXPECT_EQ(Util::Get<Text>(&root, "none"), nullptr);
    // `Add` returns a component, which selects the overload of `Get` that throws for an unknown
    // path. The line above passes an object and gets null.
    EXPECT_THROW(Util::Get<Text>(Util::Add<Text>(&deep), "none"), Error);
}

TEST_F(SceneObjectsTest, AddsComponentByNameOfClass) {
    Component& image = Util::AddComponent(&second, "Game", "UI.Image");
    EXPECT_EQ(&image, second.GetComponent<Image>());
    EXPECT_THROW(Util::AddComponent(&second, "Game", "Imago"), Error);
}

TEST_F(SceneObjectsTest, FindsComponentInChildrenByNameOfClass) {
    Text* text = Util::Add<Text>(&deep);
    EXPECT_EQ(Util::GetComponentInChildren(&root, "Text"), text);
    EXPECT_EQ(Util::GetComponentInChildren(&root, "Lamp"), nullptr);
    RedLamp* lamp = Util::Add<RedLamp>(&second);
    EXPECT_EQ(Util::GetComponentInChildren(&root, "Lamp"), lamp) << "should also find derived classes";
    EXPECT_THROW(Util::GetComponentInChildren(&root, "Imago"), Error);
}

TEST_F(SceneObjectsTest, SearchesInactiveObjectsOnlyOnRequest) {
    Util::Add<Text>(&deep);
    Util::Add<Animation>(&deep);
    // This also makes `deep` inactive, as it lies below `first`, so its components are skipped.
    first.SetActive(false);
    EXPECT_EQ(Util::GetComponentInChildren(&root, "Text"), nullptr);
    // `GetComponentsInChildrenForLua` returns animations.
    EXPECT_THAT(Util::GetComponentsInChildrenForLua(&root, /*isforce=*/false), IsEmpty());
    EXPECT_THAT(Util::GetComponentsInChildrenForLua(&root, /*isforce=*/true), SizeIs(1));
}

TEST_F(SceneObjectsTest, DestroysChildren) {
    Util::DestroyAllChildren(&first.GetTransform());
    // The child is only marked for destruction so far, so it still counts.
    EXPECT_EQ(first.GetTransform().ChildCount(), 1u);
    RunFrames(1);
    EXPECT_EQ(first.GetTransform().ChildCount(), 0u);
    // A `Ref` can be tested after its object is destroyed, whereas the reference `near` must not
    // be used any more.
    const Ref<SceneObject> gone = &near;
    Util::ClearChild(&root.GetTransform());
    EXPECT_EQ(root.GetTransform().ChildCount(), 0u);
    EXPECT_FALSE(gone);
}

}  // namespace Quillory
