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
    OwnedDelegate<void()> Noting(const std::string& what) {
        return {this, [this, what] { trace.push_back(what); }};
    }
    static Routine Frames(int count, Delegate<void()> end) {
        for (int i = 0; i < count; ++i) co_await NextFrame{};
        end();
    }
    static Routine Failing() {
        co_await NextFrame{};
        throw Error("broken step");
    }
    /// Runs frames and returns what happened in them, with "|" after each frame.
    std::string Frames(int count) {
        for (int i = 0; i < count; ++i) {
            RunFrames(1, 0.04f);
            trace.push_back("|");
        }
        return Taken();
    }
    std::string Taken() {
        std::string all;
        for (const std::string& what : std::exchange(trace, {})) all += what;
        return all;
    }

    CoroutineManager* runner;
    std::vector<std::string> trace;
};

TEST_F(TaskSystemTest, LoadsStepByStep) {
    LoadingTask list;
    list.AddTask(Frames(2, Noting("R")), Noting("r"));
    list.AddTask(Noting("A"), Noting("a"));
    list.AddTask(OwnedDelegate<void()>(), Noting("never"));
    list.AddTask(Noting("B"));
    EXPECT_EQ(list.Count(), 3);
    list.Run(Noting("F"));
    EXPECT_EQ(Frames(8), "|Rr|Aa|B|||F||");

    list.AddTask(Frames(0, Noting("late")));
    EXPECT_EQ(Frames(2), "||");
    list.Run();
    EXPECT_EQ(Taken(), "late");
}

TEST_F(TaskSystemTest, RunsFunctionsImmediatelyAndWaitsForNotifyTasks) {
    TaskSystem list(runner);
    for (const char* name : {"1", "2", "3"}) list.AddTask(Noting(name));
    const auto notify = list.AddNotifyTask(Noting("N"));
    list.AddTask(Noting("4"));
    list.Run();
    EXPECT_EQ(Taken(), "123N");
    EXPECT_EQ(Frames(2), "||");
    notify();
    EXPECT_EQ(Frames(1), "4|");

    list.AddTask(Frames(1, Noting("x")));
    list.AddTask(Frames(0, Noting("y")));
    list.Run();
    list.Run();
    EXPECT_EQ(Frames(1), "yx|");
}

TEST_F(TaskSystemTest, StopsInEveryState) {
    TaskSystem list(runner);
    list.Stop();
    const std::function<void()> steps[] = {
        [&] {
            list.AddTask({this, [&] { list.Stop(); }}, Noting("action"));
        },
        [&] { list.AddTask(Frames(1, Noting("rest")), Noting("routine")); },
        [&] { list.AddTask(Frames(0, [&] { list.Stop(); }), Noting("first part")); },
        [&] { list.AddTask(Frames(1, [&] { list.Stop(); }), Noting("later part")); },
        [&] { list.AddNotifyTask(Noting(""))(); },
        [&] { list.AddTask(Failing(), Noting("failure")); },
    };
    for (const auto& add : steps) {
        add();
        list.AddTask(Noting("next"));
        list.Run();
        if (&add == &steps[1]) list.Stop();
        if (&add == &steps[4]) {
            EXPECT_EQ(Taken(), "next");
            continue;
        }
        EXPECT_EQ(Frames(2), "||");
        EXPECT_EQ(list.Count(), 1);
        list.Clear();
    }
    EXPECT_THAT(TakeErrors(), ElementsAre("broken step"));
    list.Run();
    EXPECT_EQ(Frames(2), "||");
}

TEST_F(TaskSystemTest, MayBeDestroyedByItsOwnStep) {
    auto list = std::make_unique<TaskSystem>(runner);
    list->AddTask(Frames(1, Noting("a")), {this, [&] { list.reset(); }});
    list->AddTask(Noting("b"));
    list->Run();
    EXPECT_EQ(Frames(2), "a||");
}

using CoroutineManagerTest = TaskSystemTest;

TEST_F(CoroutineManagerTest, CallsFinishWhenCoroutineEnds) {
    EXPECT_TRUE(runner->StartCoroutine(Frames(0, Noting("a")), Noting("A")));
    runner->StartCoroutine(Frames(1, Noting("b")), Noting("B"));
    const RoutineHandle stopped = runner->StartCoroutine(Frames(1, Noting("c")), Noting("C"));
    EXPECT_EQ(Taken(), "aA");
    runner->StopCoroutine(stopped);
    runner->StopCoroutine(nullptr);
    EXPECT_EQ(Frames(2), "bB||");

    runner->NameRoutine("Named", {this, [this] { return Frames(1, Noting("n")); }});
    EXPECT_TRUE(runner->StartCoroutine("Named", Noting("N")));
    EXPECT_FALSE(runner->StartCoroutine("Unnamed"));
    EXPECT_THAT(TakeErrors(), ElementsAre("No coroutine is named Unnamed"));
    EXPECT_EQ(Frames(1), "nN|");

    runner->Object().SetActive(false);
    EXPECT_FALSE(runner->StartCoroutine(Frames(0, Noting("a")), Noting("A")));
    EXPECT_EQ(Taken(), "");
}

TEST_F(CoroutineManagerTest, MakesCoroutineFromFunctionAndCheck) {
    int asked = 0;
    const OwnedDelegate<bool()> check(this, [&] { return ++asked == 2; });
    runner->StartCoroutine(CoroutineManager::MakeCoroutine(Noting("a"), check), Noting("A"));
    runner->StartCoroutine(CoroutineManager::MakeCoroutine(Noting("b")), Noting("B"));
    const RoutineHandle plain = runner->StartCoroutine(Noting("c"), check);
    runner->StopCoroutine(plain);
    EXPECT_TRUE(plain.Running());
    EXPECT_EQ(Taken(), "abc");
    EXPECT_EQ(Frames(1), "B|");
    asked = 1;
    EXPECT_EQ(Frames(1), "A|");
}

TEST_F(CoroutineManagerTest, StopsMethodWhenObjectIsDestroyed) {
    struct Window : Tracked {
        Routine Fade(Delegate<void()> step) {
            for (;; ++frames) {
                step();
                co_await NextFrame{};
            }
        }
        Routine Wait() {
            co_await Until([this] { return frames > 9; });
        }
        int frames = 0;
    };
    auto window = std::make_unique<Window>();
    const RoutineHandle fading = runner->StartCoroutine(window->Fade(Noting("f")), Noting("never"));
    const RoutineHandle waiting = runner->StartCoroutine(window->Wait());
    EXPECT_EQ(Frames(1), "ff|");
    window.reset();
    EXPECT_EQ(Frames(2), "||");
    EXPECT_FALSE(fading.Running() || waiting.Running());
}

}  // namespace Quillory
