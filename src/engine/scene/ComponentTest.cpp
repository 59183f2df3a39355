#include "engine/scene/SceneTest.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

class PlainView : public Component {
public:
    int updates = 0;

protected:
    void Update() override {
        Component::Update();
        ++updates;
    }
};

class Door : public PlainView {
public:
    METHODS(Door, Open, Say, Turn, Vanish)

    /// The calls of all methods, with their arguments.
    std::vector<std::string> calls;

private:
    void Open() { calls.push_back("Open()"); }
    void Say(const std::string& text) { calls.push_back("Say(" + text + ")"); }
    void Turn(float degrees) { calls.push_back(Format("Turn({0})", degrees)); }
    void Vanish() { Object().DestroyImmediate(); }
};

class Gate final : public Door {
public:
    METHODS_AND_BASE(Gate, Door, Lock)

    void Lock(int turns) { calls.push_back(Format("Lock({0})", turns)); }
};

Routine CountSteps(std::vector<std::string>* trace) {
    for (;;) {
        co_await FixedStep{};
        trace->push_back("routine");
    }
}

}  // namespace

using ::testing::ElementsAre;

using ComponentTest = SceneTest;

TEST_F(ComponentTest, OverrideMayCallBase) {
    const auto& view = SceneObject::Create("view").AddComponent<PlainView>();
    const auto& heir = SceneObject::Create("heir").AddComponent<Gate>();
    RunFrames(10);
    EXPECT_EQ(view.updates, 10);
    EXPECT_EQ(heir.updates, 10);
}

TEST_F(ComponentTest, MethodsAreCalledByName) {
    SceneObject& object = SceneObject::Create("gate");
    const Gate& gate = object.AddComponent<Gate>();
    const Gate& second = object.AddComponent<Gate>();
    // Each method must receive the value that has the type of its parameter.
    for (const char* method : {"Open", "Say", "Turn", "Lock"}) EXPECT_TRUE(object.SendMessage(method, {"hi", 2, 1.5f}));
    EXPECT_FALSE(object.SendMessage("Close"));
    EXPECT_THAT(gate.calls, ElementsAre("Open()", "Say(hi)", "Turn(1.5)", "Lock(2)"));
    EXPECT_EQ(second.calls, gate.calls);
    EXPECT_TRUE(object.SendMessage("Vanish"));
}

TEST_F(ComponentTest, DelayedCallsRunOnceUnlessCancelled) {
    Gate& gate = SceneObject::Create("gate").AddComponent<Gate>();
    // `Lock` is cancelled. The other calls must also run on an inactive object.
    gate.Invoke("Open", 0.25f);
    gate.Invoke("Lock", 0.1f);
    gate.Invoke("Lock", 0.2f);
    gate.Invoke("Close", 0);
    gate.CancelInvoke("Lock");
    gate.Object().SetActive(false);
    RunFrames(2, 0.1f);
    EXPECT_EQ(TakeErrors().size(), 1u) << "there is no method `Close`";
    EXPECT_TRUE(gate.calls.empty() && gate.IsInvoking("Open"));
    RunFrames(3, 0.1f);
    EXPECT_THAT(gate.calls, ElementsAre("Open()"));
    EXPECT_FALSE(gate.IsInvoking());

    // `Vanish` destroys the gate. The calls after it must be dropped without an error, which would fail the test.
    gate.Invoke("Vanish", 0);
    gate.Invoke("Open", 0);
    gate.Invoke("Open", 1);
    RunFrames(20, 0.1f);
}

TEST_F(ComponentTest, StagesRunInFixedOrder) {
    Tracer& tracer = Add("a");
    // The names of all stages, in the order of `FrameStage`.
    const char* names[] = {"devices",   "input",          "pointer",   "physics",  "contacts",
                           "tweens",    "timelines",      "animation", "ragdolls", "camera brain",
                           "particles", "before destroy", "layout",    "culling",  "draw"};
    for (int stage = std::size(names); stage-- > 0;) {
        FrameLoop::Add(FrameStage(stage), [this, name = names[stage]] { trace.push_back(name); });
    }
    tracer.StartCoroutine(CountSteps(&trace));
    // This frame is long enough for one fixed step.
    RunFrames(1, Time::FixedDeltaTime() * 1.1f);
    // The fixed step starts with "a fixed" and ends with "routine". The stage "before destroy" runs a second time at
    // the end of the frame, for objects that were destroyed in the meantime.
    const std::vector<std::string> order{
        "devices",      "input",     "pointer",        "a start",   "a fixed",   "physics",  "contacts",
        "routine",      "a update",  "tweens",         "timelines", "animation", "ragdolls", "a late",
        "camera brain", "particles", "before destroy", "layout",    "culling",   "draw",     "before destroy"};
    EXPECT_EQ(TakeTrace(), order);
}

}  // namespace Quillory
