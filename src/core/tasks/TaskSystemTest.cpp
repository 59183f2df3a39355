/*
 * Checks in which frame and in which order the steps of task lists and the coroutines of
 * `CoroutineManager` run. Most steps are made with `Noting`, which adds a label to the shared
 * `trace`. `Taken` right after `Run` shows what ran without a frame passing, and `Observe` shows
 * what was noted frame by frame, with an empty string for a frame without notes. Tests that stop
 * or break a list label callbacks that must not run as "unexpected", and
 * `ExpectNextTaskStillWaits` would reveal them.
 */
#include "core/tasks/LoadingTask.h"

#include "core/managers/SimpleMgrContainer.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;

class TaskSystemTest : public GameTest {
protected:
    TaskSystemTest() {
        SceneObject::Create("Entry").AddComponent<SimpleMgrContainer>();
        Manager::RegisterManager<CoroutineManager>("global");
        Manager::Init();
        runner = Manager::Get<CoroutineManager>();
        RunFrames(1);
    }
    // The fixture is the owner that an `OwnedDelegate` needs. The text is copied, because the
    // callback runs after the argument is gone.
    OwnedDelegate<void()> Noting(const std::string& what) {
        return {this, [this, what] { trace.push_back(what); }};
    }
    /// Waits for the given number of frames, then calls `end`.
    static Routine EndAfter(int count, Delegate<void()> end) {
        // With a count of 0 there is no wait, so `end` is called while the coroutine is being
        // started.
        for (int i = 0; i < count; ++i) co_await NextFrame{};
        end();
    }
    // Waits first, so that the error occurs in a frame and not inside `Run`.
    static Routine Failing() {
        co_await NextFrame{};
        throw Error("broken step");
    }
    using Frames = std::vector<std::string>;
    /// Runs frames of 0.04 seconds, and returns what was noted in each of them.
    Frames Observe(int count) {
        // Notes made before this call and not yet taken count towards the first frame.
        Frames frames;
        for (int i = 0; i < count; ++i) {
            RunFrames(1, 0.04f);
            frames.push_back(Taken());
        }
        return frames;
    }
    /// Returns what was noted since the last call, separated by commas.
    std::string Taken() {
        std::string all;
        for (const std::string& what : std::exchange(trace, {})) all += (all.empty() ? "" : ", ") + what;
        return all;
    }

    /// Checks that a stopped list has kept its only waiting task. Then removes it.
    void ExpectNextTaskStillWaits(TaskSystem& list) {
        EXPECT_EQ(Observe(2), (Frames{"", ""}));
        EXPECT_EQ(list.Count(), 1);
        list.Clear();
        // Also sets the list running again, so a test can go on using it.
        list.Run();
        EXPECT_EQ(Observe(2), (Frames{"", ""})) << "the removed task should not run";
    }

    CoroutineManager* runner;
    std::vector<std::string> trace;
};

TEST_F(TaskSystemTest, LoadsStepByStep) {
    // The routine ends in the second frame. Each function runs one frame after the previous step. The end is reported
    // after another 0.1 seconds: in the third frame, because a frame takes 0.04 seconds.
    LoadingTask list;
    list.AddTask(EndAfter(2, Noting("routine")), Noting("routine done"));
    list.AddTask(Noting("function"), Noting("function done"));
    list.AddTask(OwnedDelegate<void()>(), Noting("never"));
    list.AddTask(Noting("last function"));
    // Four steps were added, but the one with an empty function doesn't count.
    EXPECT_EQ(list.Count(), 3);
    list.Run(Noting("finished"));
    EXPECT_EQ(Observe(8), (Frames{"", "routine, routine done", "function, function done", "last function", "", "",
                                  "finished", ""}));

    list.AddTask(EndAfter(0, Noting("late")));
    EXPECT_EQ(Observe(2), (Frames{"", ""})) << "a step that is added later should wait for the next `Run`";
    list.Run();
    // No frame has passed since `Run`, so the first step must have started inside it.
    EXPECT_EQ(Taken(), "late");
}

TEST_F(TaskSystemTest, RunsFunctionsImmediatelyAndWaitsForNotifyTasks) {
    TaskSystem list(runner);
    for (const char* name : {"1", "2", "3"}) list.AddTask(Noting(name));
    const auto notify = list.AddNotifyTask(Noting("notify task"));
    list.AddTask(Noting("4"));
    // Each function that ends starts the next task from its `Finish`, so a single `Run` gets as
    // far as the notify task, which then waits.
    list.Run();
    EXPECT_EQ(Taken(), "1, 2, 3, notify task");
    EXPECT_EQ(Observe(2), (Frames{"", ""}));
    // Only sets a flag. The waiting coroutine sees it in the next frame, and "4" follows in that
    // same frame.
    notify();
    EXPECT_EQ(Observe(1), (Frames{"4"}));

    // The second `Run` starts the second task, although the first one is still in progress.
    list.AddTask(EndAfter(1, Noting("next frame")));
    list.AddTask(EndAfter(0, Noting("immediate")));
    list.Run();
    list.Run();
    // "immediate" was noted by the second `Run`, before the frame began.
    EXPECT_EQ(Observe(1), (Frames{"immediate, next frame"}));
}

TEST_F(TaskSystemTest, FunctionCanStopList) {
    TaskSystem list(runner);
    // `AutoRun` sets `current` before it runs the task, so `Stop` reaches the task that is calling
    // it. Its `Finish` then neither notifies nor starts the next one.
    list.AddTask({this, [&] { list.Stop(); }}, Noting("unexpected"));
    list.AddTask(Noting("next"));
    list.Run();
    ExpectNextTaskStillWaits(list);
}

TEST_F(TaskSystemTest, StopEndsCurrentRoutine) {
    TaskSystem list(runner);
    list.AddTask(EndAfter(1, Noting("unexpected")), Noting("unexpected"));
    list.AddTask(Noting("next"));
    list.Run();
    // The routine is at its first wait here, so neither its own note nor its `finish` may appear.
    list.Stop();
    ExpectNextTaskStillWaits(list);
}

TEST_F(TaskSystemTest, RoutineCanStopList) {
    TaskSystem list(runner);
    constexpr int kBeforeFirstWait = 0, kAfterFirstWait = 1;
    // The two cases take different paths. Before the first wait, `Stop` is called while
    // `StartCoroutine` is still running, so `Wait` has no handle yet. After it, `Stop` is called
    // from a frame, with both handles set. The second round also shows that a stopped list can be
    // used again.
    for (const int when : {kBeforeFirstWait, kAfterFirstWait}) {
        list.AddTask(EndAfter(when, [&] { list.Stop(); }), Noting("unexpected"));
        list.AddTask(Noting("next"));
        list.Run();
        ExpectNextTaskStillWaits(list);
    }
}

TEST_F(TaskSystemTest, FailedRoutineStopsList) {
    TaskSystem list(runner);
    list.AddTask(Failing(), Noting("unexpected"));
    list.AddTask(Noting("next"));
    list.Run();
    ExpectNextTaskStillWaits(list);
    // The routine throws in the first frame run by `ExpectNextTaskStillWaits`, so the error can be
    // checked only after it.
    EXPECT_THAT(TakeErrors(), ElementsAre("broken step"));
}

TEST_F(TaskSystemTest, DoesNotWaitForNotifyTaskThatIsAlreadyCompleted) {
    TaskSystem list(runner);
    list.Stop();  // Does nothing, and must not keep the list from running later.
    const auto complete = list.AddNotifyTask(Noting("notify task"));
    // The flag is already set when the coroutine starts, so its loop ends without a wait and both
    // notes are made within `Run`.
    complete();
    list.AddTask(Noting("next"));
    list.Run();
    EXPECT_EQ(Taken(), "notify task, next");
}

TEST_F(TaskSystemTest, MayBeDestroyedByItsOwnStep) {
    auto list = std::make_unique<TaskSystem>(runner);
    // The `finish` callback destroys the list that is about to go on. `ThenRunNext` checks its
    // `Ref` after calling `finish`, so "b" isn't started, and the parameter of `Wait` keeps the
    // current task alive until it returns.
    list->AddTask(EndAfter(1, Noting("a")), {this, [&] { list.reset(); }});
    list->AddTask(Noting("b"));
    list->Run();
    EXPECT_EQ(Observe(2), (Frames{"a", ""}));
}

using CoroutineManagerTest = TaskSystemTest;

TEST_F(CoroutineManagerTest, CallsFinishWhenCoroutineEndsUnlessStopped) {
    // The handle is true although the coroutine has already ended: it tells that the coroutine was
    // started, not that it is running.
    EXPECT_TRUE(runner->StartCoroutine(EndAfter(0, Noting("a")), Noting("a done")));
    runner->StartCoroutine(EndAfter(1, Noting("b")), Noting("b done"));
    const RoutineHandle stopped = runner->StartCoroutine(EndAfter(1, Noting("c")), Noting("c done"));
    EXPECT_EQ(Taken(), "a, a done");
    runner->StopCoroutine(stopped);
    runner->StopCoroutine(nullptr);
    EXPECT_EQ(Observe(2), (Frames{"b, b done", ""}));
}

TEST_F(CoroutineManagerTest, StartsCoroutineByName) {
    // The name stands for a function that returns the coroutine, not for a coroutine that already
    // exists.
    runner->NameRoutine("Named", {this, [this] { return EndAfter(1, Noting("n")); }});
    EXPECT_TRUE(runner->StartCoroutine("Named", Noting("n done")));
    EXPECT_FALSE(runner->StartCoroutine("Unnamed"));
    EXPECT_THAT(TakeErrors(), ElementsAre("No coroutine is named Unnamed"));
    EXPECT_EQ(Observe(1), (Frames{"n, n done"}));
}

TEST_F(CoroutineManagerTest, StartsNothingWhileInactive) {
    runner->Object().SetActive(false);
    // This coroutine has no wait, so if it were started, "a" would be noted at once.
    EXPECT_FALSE(runner->StartCoroutine(EndAfter(0, Noting("a")), Noting("a done")));
    EXPECT_EQ(Taken(), "");
}

TEST_F(CoroutineManagerTest, MakesCoroutineFromFunctionAndCheck) {
    // The coroutine calls the function, and ends when the check returns true. Without a check, it ends in the next
    // frame.
    bool mayEnd = false;
    const OwnedDelegate<bool()> check(this, [&] { return mayEnd; });
    runner->StartCoroutine(CoroutineManager::MakeCoroutine(Noting("a"), check), Noting("a done"));
    runner->StartCoroutine(CoroutineManager::MakeCoroutine(Noting("b")), Noting("b done"));
    // The second argument returns a bool, so it is a check and not a `finish` callback. The end of
    // this coroutine is therefore never noted.
    const RoutineHandle plain = runner->StartCoroutine(Noting("c"), check);
    runner->StopCoroutine(plain);
    EXPECT_TRUE(plain.Running()) << "`StopCoroutine` can't stop a coroutine that was started with callbacks";
    EXPECT_EQ(Taken(), "a, b, c");
    EXPECT_EQ(Observe(1), (Frames{"b done"}));
    mayEnd = true;
    EXPECT_EQ(Observe(1), (Frames{"a done"}));
}

TEST_F(CoroutineManagerTest, StopsMethodWhenObjectIsDestroyed) {
    // The coroutines are methods of this object. Because it is `Tracked`, they end when it is destroyed.
    struct Window : Tracked {
        Routine Fade(Delegate<void()> step) {
            for (;; ++frames) {
                step();
                co_await NextFrame{};
            }
        }
        Routine Wait() {
            // `frames` doesn't get near 9 in this test, so only the destruction of the window can
            // end this coroutine.
            co_await Until([this] { return frames > 9; });
        }
        // Both coroutines use this member after a wait, so they must not be resumed once the
        // window is gone.
        int frames = 0;
    };
    auto window = std::make_unique<Window>();
    const RoutineHandle fading = runner->StartCoroutine(window->Fade(Noting("step")), Noting("unexpected"));
    const RoutineHandle waiting = runner->StartCoroutine(window->Wait());
    EXPECT_EQ(Taken(), "step") << "the first step should run immediately";
    EXPECT_EQ(Observe(1), (Frames{"step"}));
    window.reset();
    EXPECT_EQ(Observe(2), (Frames{"", ""}));
    EXPECT_FALSE(fading.Running() || waiting.Running());
}

}  // namespace Quillory
