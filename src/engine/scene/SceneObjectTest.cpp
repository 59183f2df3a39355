#include "engine/scene/SceneTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;
using ::testing::IsEmpty;

using SceneObjectTest = SceneTest;

class DestructionTest : public SceneObjectTest {
protected:
    using Change = std::function<void(Transform& parent, Transform& child)>;

    /// Destroys a parent with a child, whose `OnDestroy` tries a change. The change must be rejected with an error, and
    /// leave nothing behind.
    void ExpectRejected(const Change& change, const std::string& error) {
        Transform& parent = Add("parent").GetTransform();
        Tracer& child = Add("child", &parent);
        RunFrames(1);
        child.reactions["destroy"] = [&] { change(parent, child.GetTransform()); };
        parent.Object().DestroyImmediate();
        EXPECT_THAT(TakeErrors(), ElementsAre(error));
        RunFrames(1);
        TakeTrace();
        RunFrames(2);
        EXPECT_THAT(TakeTrace(), IsEmpty());
        EXPECT_THAT(SceneObject::Roots(), ElementsAre(&other.Object()));
        EXPECT_EQ(other.ChildCount(), 0u);
    }

    Transform& other = SceneObject::Create("other").GetTransform();
};

TEST_F(DestructionTest, RejectsNewComponentsAndChildren) {
    ExpectRejected([&](Transform& parent, Transform&) { Add("late", parent.Object()); },
                   "parent is being destroyed, so Tracer can't be added");
    ExpectRejected([&](Transform& parent, Transform&) { Add("late", &parent); }, "late can't become a child of parent");
}

TEST_F(DestructionTest, RejectsNewParent) {
    ExpectRejected([&](Transform& parent, Transform&) { parent.SetParent(&other); },
                   "parent can't become a child of other");
    ExpectRejected([&](Transform&, Transform& child) { child.SetParent(&other); },
                   "child can't become a child of other");
}

TEST_F(SceneObjectTest, HooksRunOnceWhateverTheyDo) {
    Tracer* a = nullptr;
    // "a" and "b" are components of the same object. While the object is being destroyed, `OnDisable` of "a" calls one
    // of the hooks.
    const std::vector<std::string> allCallbacks = {"a disable", "a destroy", "b disable", "b destroy"};
    const std::pair<std::function<void()>, std::vector<std::string>> hooks[] = {
        {[&] { a->Object().DestroyImmediate(); }, allCallbacks},
        {[&] { SceneObject::DestroyImmediate(*a); }, allCallbacks},
        {[&] { a->SetEnabled(false), a->SetEnabled(true); }, allCallbacks},
        {[&] { a->StartCoroutine(a->Steps()); }, {"a disable", "a first", "a destroy", "b disable", "b destroy"}},
    };
    for (const auto& [hook, calls] : hooks) {
        a = &Add("a");
        Add("b", a->Object());
        RunFrames(1);
        TakeTrace();
        a->reactions["disable"] = hook;
        a->Object().DestroyImmediate();
        EXPECT_THAT(TakeTrace(), ElementsAreArray(calls));
        RunFrames(2);
        EXPECT_THAT(TakeTrace(), IsEmpty());
    }
}

TEST_F(SceneObjectTest, DeactivatesWholeTreeEvenIfHooksRemoveObjects) {
    SceneObject& parent = SceneObject::Create("parent");
    Tracer& a = Add("a", &parent.GetTransform());
    Add("a2", a.Object());
    Add("b", &parent.GetTransform());
    TakeTrace();
    // The first component to be disabled is "a". It moves its object out of the inactive tree, which enables "a" again,
    // and then destroys itself, which disables it first.
    a.reactions["disable"] = [&] {
        a.GetTransform().SetParent(nullptr);
        SceneObject::DestroyImmediate(a);
    };
    parent.SetActive(false);
    EXPECT_THAT(TakeTrace(), ElementsAre("a disable", "a enable", "a disable", "a destroy", "b disable"))
        << "\"a2\" should stay enabled, because its object is active again before its turn comes";
    EXPECT_TRUE(a.Object().ActiveInHierarchy());
}

namespace {

/// Destroys its own object in `Awake`, and `victim` in its destructor.
class Doomed final : public Component {
public:
    ~Doomed() override {
        if (victim) victim->DestroyImmediate();
    }
    Ref<SceneObject> victim;
    bool ended = false;

protected:
    void Awake() override { Object().DestroyImmediate(); }
    void OnDestroy() override { ended = true; }
};

}  // namespace

TEST_F(SceneObjectTest, MayBeDestroyedInAwakeOrDestructor) {
    Tracer& last = Add("last");
    RunFrames(1, 0.001f);
    TakeTrace();
    Doomed& doomed = SceneObject::Create("doomed").AddComponent<Doomed>();
    EXPECT_TRUE(doomed.ended) << "`Awake` should have destroyed the object";
    // The component itself is only deleted later. Its destructor then destroys the object "last".
    doomed.victim = &last.Object();
    RunFrames(2, 0.001f);
    EXPECT_THAT(TakeTrace(), ElementsAre("last update", "last late", "last disable", "last destroy"));
}

TEST_F(SceneObjectTest, DestructionHooksRunWhileTreeIsInPlace) {
    Transform& owner = SceneObject::Create("owner").GetTransform();
    owner.SetPosition({10, 0, 0});
    Tracer& parent = Add("parent", &owner);
    Tracer& child = Add("child", &parent.GetTransform());
    parent.GetTransform().SetLocalPosition({1, 0, 0});
    // Counts the callbacks during which the tree is still complete, and at its position: 10 m + 1 m.
    int callsInPlace = 0;
    for (Tracer* tracer : {&parent, &child}) {
        tracer->reactions["disable"] = tracer->reactions["destroy"] = [&, tracer] {
            callsInPlace +=
                tracer->GetTransform().Position() == Vector3{11, 0, 0} && tracer->GetTransform().IsChildOf(owner);
        };
    }
    parent.Object().DestroyImmediate();
    EXPECT_EQ(callsInPlace, 2 * 2) << "each of the two objects must receive `OnDisable` and `OnDestroy`";
    EXPECT_EQ(owner.ChildCount(), 0u);
}

TEST_F(SceneObjectTest, HookMayDestroyParent) {
    for (const bool wholeParent : {true, false}) {
        const Ref<SceneObject> top = &SceneObject::Create("top");
        Transform& transform = top->GetTransform();
        Tracer& middle = Add("middle", &transform);
        const Ref<Tracer> low = &Add("low", &middle.GetTransform()), beside = &Add("beside", &transform);
        // While "middle" is being destroyed, it destroys either its parent or only all children of the parent.
        middle.reactions["destroy"] = [&] {
            if (wholeParent) return top->DestroyImmediate();
            while (transform.ChildCount() > 0) transform.Children().front()->Object().DestroyImmediate();
        };
        middle.Object().DestroyImmediate();
        EXPECT_FALSE(low);
        EXPECT_FALSE(beside);
        const bool parentExists = bool(top);
        EXPECT_EQ(parentExists, !wholeParent);
        RunFrames(1);
    }
    EXPECT_EQ(SceneObject::Roots().size(), 1u) << "only the parent from the second round must remain";
}

}  // namespace Quillory
