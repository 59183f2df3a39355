#include "engine/scene/SceneTest.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;
using ::testing::IsEmpty;

using SceneObjectTest = SceneTest;

TEST_F(SceneObjectTest, TakesNothingMoreOnceItsDestructionHasBegun) {
    Transform& other = SceneObject::Create("other").GetTransform();
    SceneObject* parent = nullptr;
    SceneObject* child = nullptr;
    const std::pair<std::function<void()>, const char*> hooks[] = {
        {[&] { Add("late", *parent); }, "parent is being destroyed and takes no Tracer"},
        {[&] { Add("late", &parent->GetTransform()); }, "late cannot be put below parent"},
        {[&] { parent->GetTransform().SetParent(&other); }, "parent cannot be put below other"},
        {[&] { child->GetTransform().SetParent(&other); }, "child cannot be put below other"},
    };
    for (const auto& [hook, error] : hooks) {
        parent = &Add("parent").Object();
        Tracer& tracer = Add("child", &parent->GetTransform());
        child = &tracer.Object();
        RunFrames(1);
        tracer.reactions["destroy"] = hook;
        parent->DestroyImmediate();
        EXPECT_THAT(TakeErrors(), ElementsAre(error));
        RunFrames(1);
        Taken();
        RunFrames(2);
        EXPECT_THAT(Taken(), IsEmpty());
        EXPECT_THAT(SceneObject::Roots(), ElementsAre(&other.Object()));
        EXPECT_EQ(other.ChildCount(), 0u);
    }
}

TEST_F(SceneObjectTest, EndsOnceWhateverItsHooksDo) {
    Tracer* a = nullptr;
    const std::vector<std::string> whole = {"a disable", "a destroy", "b disable", "b destroy"};
    const std::pair<std::function<void()>, std::vector<std::string>> hooks[] = {
        {[&] { a->Object().DestroyImmediate(); }, whole},
        {[&] { SceneObject::DestroyImmediate(*a); }, whole},
        {[&] { a->SetEnabled(false), a->SetEnabled(true); }, whole},
        {[&] { a->StartCoroutine(a->Steps()); }, {"a disable", "a first", "a destroy", "b disable", "b destroy"}},
    };
    for (const auto& [hook, calls] : hooks) {
        a = &Add("a");
        Add("b", a->Object());
        RunFrames(1);
        Taken();
        a->reactions["disable"] = hook;
        a->Object().DestroyImmediate();
        EXPECT_THAT(Taken(), ElementsAreArray(calls));
        RunFrames(2);
        EXPECT_THAT(Taken(), IsEmpty());
    }
}

TEST_F(SceneObjectTest, SwitchesEverythingBelowThoughHooksTakeSomeAway) {
    SceneObject& parent = SceneObject::Create("parent");
    Tracer& a = Add("a", &parent.GetTransform());
    Add("a2", a.Object());
    Add("b", &parent.GetTransform());
    Taken();
    a.reactions["disable"] = [&] {
        a.GetTransform().SetParent(nullptr);
        SceneObject::DestroyImmediate(a);
    };
    parent.SetActive(false);
    EXPECT_THAT(Taken(), ElementsAre("a disable", "a enable", "a disable", "a destroy", "b disable"));
    EXPECT_TRUE(a.Object().ActiveInHierarchy());
}

namespace {

/// Destroys its object while it is made, and another one while it is freed.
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

TEST_F(SceneObjectTest, MayBeDestroyedInItsFirstAndLastMoment) {
    Tracer& last = Add("last");
    RunFrames(1, 0.001f);
    Taken();
    Doomed& doomed = SceneObject::Create("doomed").AddComponent<Doomed>();
    EXPECT_TRUE(doomed.ended);
    doomed.victim = &last.Object();
    RunFrames(2, 0.001f);
    EXPECT_THAT(Taken(), ElementsAre("last update", "last late", "last disable", "last destroy"));
}

}  // namespace Quillory
