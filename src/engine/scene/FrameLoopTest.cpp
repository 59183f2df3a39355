#include "engine/scene/SceneTest.h"
#include "engine/time/Time.h"

namespace Quillory {

using ::testing::ElementsAre;

using FrameLoopTest = SceneTest;

TEST_F(FrameLoopTest, CallsPhasesInOrder) {
    Time::SetFixedDeltaTime(1.0f / 15);
    Time::SetMaximumDeltaTime(1.0f / 15);
    Add("a");
    Tracer& b = Add("b");
    // Because of the maximum set above, even a long frame only has one fixed step.
    RunFrames(1, 0.5f);
    EXPECT_THAT(TakeTrace(),
                ElementsAre("a start", "b start", "a fixed", "b fixed", "a update", "b update", "a late", "b late"));

    FrameLoop::Add(FrameStage::Draw, [this] { trace.push_back("draw"); });
    b.SetEnabled(false);
    // The routine runs even if its component is disabled. It notes "first" immediately, "second" in the next frame, and
    // "end" at the end of that frame, which is too short for a fixed step.
    b.StartCoroutine(b.Steps());
    RunFrames(1, 0.01f);
    EXPECT_THAT(TakeTrace(), ElementsAre("b disable", "b first", "a update", "b second", "a late", "draw", "b end"));

    FrameLoop::Pause(true);
    FrameLoop::Pause(false);
    FrameLoop::Quit();
    FrameLoop::Quit();
    EXPECT_THAT(TakeTrace(), ElementsAre("a pause", "b pause", "a resume", "b resume", "a quit", "b quit"))
        << "disabled components should be notified, too";
}

TEST_F(FrameLoopTest, UpdateMayAddDisableAndDestroyComponents) {
    Tracer& a = Add("a");
    Tracer& b = Add("b");
    Tracer& c = Add("c");
    // These frames are too short for a fixed step.
    RunFrames(1, 0.001f);
    TakeTrace();
    const Ref<Tracer> gone = &b;
    a.reactions["update"] = [&] {
        b.Object().DestroyImmediate();
        c.SetEnabled(false);
        Add("d");
        EXPECT_FALSE(gone);
    };
    RunFrames(1, 0.001f);
    EXPECT_THAT(TakeTrace(), ElementsAre("a update", "b disable", "b destroy", "c disable", "a late"));
    RunFrames(1, 0.001f);
    EXPECT_THAT(TakeTrace(), ElementsAre("d start", "a update", "d update", "a late", "d late"));
}

TEST_F(FrameLoopTest, ContinuesAfterCallbackThrows) {
    Tracer& a = Add("a");
    Add("b");
    a.reactions["update"] = [] { throw Error("broken callback"); };
    RunFrames(1, 0.001f);
    EXPECT_THAT(TakeErrors(), ElementsAre("broken callback"));
    EXPECT_THAT(TakeTrace(), ElementsAre("a start", "b start", "a update", "b update", "a late", "b late"));
}

TEST_F(FrameLoopTest, DestroyTakesEffectBeforeLayout) {
    Tracer& parent = Add("parent");
    Tracer& child = Add("child", &parent.GetTransform());
    const Ref<SceneObject> object = &child.Object();
    object->Destroy();
    EXPECT_TRUE(object);
    EXPECT_EQ(parent.GetTransform().ChildCount(), 1u);
    FrameLoop::Add(FrameStage::Layout, [&] {
        EXPECT_FALSE(object) << "should be destroyed before the layout, so that it isn't drawn again";
    });
    RunFrames(1);
    EXPECT_FALSE(object);
    EXPECT_EQ(parent.GetTransform().ChildCount(), 0u);
    EXPECT_THROW(object->Name(), Error);

    parent.Object().SetActive(false);
    EXPECT_EQ(SceneObject::Find("parent"), nullptr);
    SceneObject::UnloadScene();
    EXPECT_TRUE(SceneObject::Roots().empty());
}

namespace {

/// Records the order in which callbacks run. Some counters also create another one or destroy themselves. Even then,
/// the order must be the same in every run.
class Counter : public Component {
public:
    std::vector<int>* counts = nullptr;
    int id = 0;

protected:
    void Start() override { StartCoroutine(Wander()); }
    void FixedUpdate() override { Count(1); }
    void Update() override {
        Count(2);
        if (Time::FrameCount() % 7 == static_cast<uint64_t>(id % 7) && id < 30) {
            Counter& next = SceneObject::Create("next").AddComponent<Counter>();
            next.counts = counts;
            next.id = id + 10;
            if (id % 3 == 0) Object().Destroy();
        }
    }

private:
    Routine Wander() {
        for (;;) {
            co_await Seconds{0.05f * static_cast<float>(id % 5)};
            Count(3);
        }
    }
    void Count(int what) { counts->push_back(id * 10 + what); }
};

std::vector<int> RunCounters(const std::function<void()>& frames) {
    std::vector<int> counts;
    for (int id = 0; id < 5; ++id) {
        Counter& counter = SceneObject::Create("counter").AddComponent<Counter>();
        counter.counts = &counts;
        counter.id = id;
    }
    frames();
    FrameLoop::Shutdown();
    Runtime::Reset();
    return counts;
}

}  // namespace

TEST_F(FrameLoopTest, RunsAreRepeatable) {
    const auto frames = [this] { RunFrames(100, 0.03f); };
    const std::vector<int> first = RunCounters(frames);
    EXPECT_GT(first.size(), 500u);
    EXPECT_EQ(first, RunCounters(frames));
}

}  // namespace Quillory
