#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

class Host : public Component {};

struct Guard {
    int& released;
    ~Guard() { ++released; }
};

Routine Wait(int frames, int* released) {
    const Guard guard{*released};
    for (int i = 0; i < frames; ++i) co_await NextFrame{};
}

Routine WaitFor(RoutineHandle other, int* done) {
    co_await other;
    *done = 1;
}

Routine Throw() {
    co_await NextFrame{};
    throw Error("broken routine");
}

Routine ThrowInCondition() {
    co_await Until([]() -> bool { throw Error("broken condition"); });
}

Routine Hold(RoutineHandle other, int* released) {
    const Guard guard{*released};
    co_await other;
}

Routine WaitUntil(const bool* flag, int* done) {
    co_await Until([flag] { return *flag; });
    *done = 1;
}

}  // namespace

class RoutineTest : public GameTest {
protected:
    Host& host = SceneObject::Create("host").AddComponent<Host>();
    int released = 0;
    int done = 0;
};

TEST_F(RoutineTest, ResumesInFrameInWhichAwaitedRoutineEnds) {
    // The first routine ends after two frames, and then counts up `released`. The second waits for it, and sets `done`.
    const RoutineHandle first = host.StartCoroutine(Wait(2, &released));
    host.StartCoroutine(WaitFor(first, &done));
    RunFrames(1);
    EXPECT_EQ(done, 0);
    RunFrames(1);
    EXPECT_EQ(released, 1);
    EXPECT_EQ(done, 1);

    done = 0;
    host.StartCoroutine(WaitFor(first, &done));
    EXPECT_EQ(done, 1) << "should not wait for a finished routine";
}

// `released` counts the routines whose local variables were destroyed.
TEST_F(RoutineTest, StoppingOrDeactivatingReleasesLocals) {
    const RoutineHandle stopped = host.StartCoroutine(Wait(100, &released));
    host.StartCoroutine(WaitFor(stopped, &done));
    host.StopCoroutine(stopped);
    EXPECT_EQ(released, 1);
    host.StartCoroutine(Wait(100, &released));
    host.Object().SetActive(false);
    EXPECT_EQ(released, 2);
    EXPECT_FALSE(host.StartCoroutine(Wait(100, &released))) << "should not start on an inactive object";
    EXPECT_EQ(released, 2) << "a routine that never ran should not release anything";
    host.Object().SetActive(true);
    RunFrames(3);
    EXPECT_EQ(done, 0) << "should end with the stopped routine that it was waiting for";
}

TEST_F(RoutineTest, ExceptionEndsRoutineAndIsLogged) {
    const RoutineHandle broken = host.StartCoroutine(Throw());
    host.StartCoroutine(WaitFor(broken, &done));
    RunFrames(3);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("broken routine"));
    EXPECT_FALSE(broken.Running());
    EXPECT_EQ(done, 0);

    const RoutineHandle asking = host.StartCoroutine(ThrowInCondition());
    RunFrames(3);
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre("broken condition"));
    EXPECT_FALSE(asking.Running());
}

TEST_F(RoutineTest, EndsWhenAwaitedRoutineFails) {
    const RoutineHandle broken = host.StartCoroutine(Throw());
    const RoutineHandle waiting = host.StartCoroutine(Hold(broken, &released));
    host.StartCoroutine(Hold(waiting, &released));
    RunFrames(1);
    EXPECT_EQ(released, 2);
    host.StartCoroutine(Hold(broken, &released));
    EXPECT_EQ(released, 3) << "should end if the awaited routine has already failed";
    TakeErrors();
}

TEST_F(RoutineTest, WaitsUntilConditionHolds) {
    bool flag = false;
    host.StartCoroutine(WaitUntil(&flag, &done));
    RunFrames(2);
    EXPECT_EQ(done, 0);
    flag = true;
    RunFrames(1);
    EXPECT_EQ(done, 1);
}

}  // namespace Quillory
