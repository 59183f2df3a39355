#include "core/tasks/JobsManager.h"

#include "core/tasks/ScheduledJobDisposer.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using ::testing::ElementsAre;

namespace {

/// A job that ends when the test sets `done`, or when something waits for the job.
struct HeldJob : Job {
    bool Done() const override { return done; }
    void Wait() override { done = waited = true; }

    bool done = false;
    bool waited = false;
};

}  // namespace

class JobsManagerTest : public GameTest {
protected:
    JobsManagerTest() : manager(SceneObject::Create("Entry").AddComponent<JobsManager>()) {}

    /// Inserts a job. When it is completed, its name is added to the `trace`, and `reaction` is called once.
    std::shared_ptr<HeldJob> Insert(const std::string& name, Allocator allocator) {
        const auto job = std::make_shared<HeldJob>();
        auto data = manager.GetJobHandleData();
        data->handle = JobHandle(job);
        data->allocator = allocator;
        data->back = [this, name](JobHandleData&) {
            trace.push_back(name);
            if (reaction) std::exchange(reaction, nullptr)();
        };
        manager.InsertJobsSchedule(std::move(data));
        return job;
    }
    /// Runs a frame, and returns the names of the jobs that were completed in it.
    std::vector<std::string> Frame() {
        RunFrames(1);
        return std::exchange(trace, {});
    }

    JobsManager& manager;
    std::vector<std::string> trace;
    std::function<void()> reaction;
};

TEST_F(JobsManagerTest, CompletesJobsAccordingToAllocator) {
    // Jobs with an invalid allocator end immediately, and `Temp` jobs in the same frame. `TempJob` jobs may run for
    // four frames, `Persistent` ones for any time.
    constexpr auto kInvalid = static_cast<Allocator>(1);
    Insert("temp", Allocator::Temp);
    Insert("never ends", Allocator::TempJob);
    const auto ends = Insert("ends", Allocator::TempJob);
    const auto persistent = Insert("persistent", Allocator::Persistent);
    Insert("invalid", kInvalid);
    EXPECT_THAT(Frame(), ElementsAre("invalid", "temp"));
    ends->done = true;
    EXPECT_THAT(Frame(), ElementsAre("ends"));
    EXPECT_THAT(Frame(), ElementsAre());
    EXPECT_THAT(Frame(), ElementsAre("never ends"));
    for (int i = 0; i < 5; ++i) EXPECT_THAT(Frame(), ElementsAre());
    EXPECT_FALSE(persistent->waited);
    persistent->done = true;
    EXPECT_THAT(Frame(), ElementsAre("persistent"));
}

TEST_F(JobsManagerTest, ReusesDataOfCompletedJob) {
    Insert("first", Allocator::Temp);
    EXPECT_THAT(Frame(), ElementsAre("first"));
    Insert("second", Allocator::Temp);
    EXPECT_THAT(Frame(), ElementsAre("second"));
}

TEST_F(JobsManagerTest, IgnoresNull) {
    manager.InsertJobsSchedule(nullptr);
    EXPECT_THAT(Frame(), ElementsAre());
}

TEST_F(JobsManagerTest, JobsInsertedByCallbacksWaitForNextPass) {
    reaction = [this] {
        Insert("inserted", Allocator::Temp);
        throw Error("broken callback");
    };
    Insert("first", Allocator::Temp);
    Insert("second", Allocator::Temp);
    EXPECT_THAT(Frame(), ElementsAre("first", "second"));
    EXPECT_THAT(TakeErrors(), ElementsAre("broken callback"));
    EXPECT_THAT(Frame(), ElementsAre("inserted"));
}

TEST_F(JobsManagerTest, TerminateWaitsForRunningJobs) {
    const auto persistent = Insert("persistent", Allocator::Persistent);
    const auto tempJob = Insert("temp job", Allocator::TempJob);
    reaction = [this] { manager.Terminate(); };
    Insert("temp", Allocator::Temp);
    EXPECT_THAT(Frame(), ElementsAre("temp", "temp job", "persistent"));
    EXPECT_TRUE(persistent->waited && tempJob->waited);
}

class ScheduledJobTest : public GameTest {
protected:
    struct Waiter : Component {};

    static Routine Wait(std::shared_ptr<ScheduledJobCoWrapper> wrapper, JobHandle handle, bool* resumed) {
        co_await wrapper->Schedule(handle);
        *resumed = true;
    }
    static SceneObject& Disposer() { return *SceneObject::Find("ScheduledJobDisposer"); }

    const std::shared_ptr<HeldJob> job = std::make_shared<HeldJob>();
    const std::shared_ptr<ScheduledJobCoWrapper> wrapper = std::make_shared<ScheduledJobCoWrapper>();
    Waiter& waiter = SceneObject::Create("Waiter").AddComponent<Waiter>();
    bool resumed = false;
};

TEST_F(ScheduledJobTest, ResumesCoroutineWhenJobHasFinished) {
    waiter.StartCoroutine(Wait(wrapper, JobHandle(job), &resumed));
    RunFrames(5);
    EXPECT_FALSE(resumed || job->waited);
    job->done = true;
    RunFrames(1);
    EXPECT_TRUE(resumed && wrapper->IsCompleted());
    SceneObject::UnloadScene();
    EXPECT_NE(SceneObject::Find("ScheduledJobDisposer"), nullptr);
}

TEST_F(ScheduledJobTest, CompletesAbortedJobsWithoutWaiting) {
    // A coroutine waits for a job with the help of `wrapper`. `Clear` aborts the wait: the coroutine continues,
    // although the job is still running.
    waiter.StartCoroutine(Wait(wrapper, JobHandle(job), &resumed));
    RunFrames(1);
    wrapper->Clear();
    EXPECT_FALSE(wrapper->IsCompleted() || wrapper->GetJobHandle()) << "should forget the job";
    RunFrames(1);
    EXPECT_TRUE(resumed);
    EXPECT_FALSE(job->waited) << "the game should not wait for the job";

    // In each frame, the disposer checks whether the jobs have finished. Destroying it aborts the wait, too.
    const auto second = std::make_shared<HeldJob>();
    resumed = false;
    waiter.StartCoroutine(Wait(wrapper, JobHandle(second), &resumed));
    Disposer().DestroyImmediate();
    RunFrames(1);
    EXPECT_TRUE(resumed && !wrapper->IsCompleted());

    // Scheduling another job creates a new disposer, which must also complete the old one's jobs.
    const auto third = std::make_shared<HeldJob>();
    resumed = false;
    waiter.StartCoroutine(Wait(wrapper, JobHandle(third), &resumed));
    for (const auto& running : {job, second, third}) running->done = true;
    RunFrames(2);
    EXPECT_TRUE(resumed && wrapper->IsCompleted());
    for (const auto& running : {job, second, third}) EXPECT_TRUE(running->waited);
}

TEST_F(JobsManagerTest, TerminateAlsoCompletesJobsInsertedByCallbacks) {
    Insert("first", Allocator::Persistent);
    reaction = [&] {
        Insert("second", Allocator::Temp);
        reaction = [&] { Insert("third", Allocator::TempJob); };
    };
    manager.Terminate();
    EXPECT_THAT(trace, ElementsAre("first", "second", "third"));
}

}  // namespace Quillory
