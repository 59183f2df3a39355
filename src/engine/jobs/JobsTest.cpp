#include "engine/jobs/Jobs.h"

#include <atomic>
#include <chrono>
#include <thread>

#include "engine/jobs/NativeArray.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class JobsTest : public GameTest {
protected:
    JobsTest() { Jobs::UseThreads(true); }
};

TEST_F(JobsTest, CallsWorkOncePerIndex) {
    for (const size_t count : {0, 1, 1000}) {
        for (const size_t batch : {0, 1, 7, 5000}) {
            NativeArray<int> calls(count);
            Jobs::ParallelFor(count, batch, [&](size_t i) { ++calls[i]; });
            EXPECT_THAT(calls, ::testing::Each(1)) << count << " in batches of " << batch;
        }
    }
}

TEST_F(JobsTest, RunsAfterJobItDependsOn) {
    constexpr size_t kCount = 500, kBatch = 3;
    constexpr int kRounds = 50;
    const auto values = std::make_shared<NativeArray<int>>(kCount);
    JobHandle last;
    for (int round = 0; round < kRounds; ++round) {
        // Increase all values by 1. They are read in reverse order, so that most of them come from other threads.
        const auto next = std::make_shared<NativeArray<int>>(kCount);
        last = Jobs::ScheduleParallel(
            kCount, kBatch, [=](size_t i) { (*next)[i] = (*values)[kCount - 1 - i] + 1; }, last);
        last = Jobs::ScheduleParallel(
            kCount, kBatch, [=](size_t i) { (*values)[i] = (*next)[i]; }, last);
    }
    last.Complete();
    EXPECT_THAT(*values, ::testing::Each(kRounds));
}

TEST_F(JobsTest, SmallJobsFinishWithoutBeingWaitedFor) {
    std::atomic<int> done = 0;
    int scheduled = 0;
    // Between two rounds, the workers go to sleep, or are about to.
    for (int round = 0; round < 1000; ++round) {
        // Schedule one to five jobs. Every second one has to wait for the one before it.
        JobHandle last;
        for (int i = 0; i <= round % 5; ++i, ++scheduled) {
            const bool waitsForLast = i % 2 == 1;
            last = Jobs::Schedule([&] { ++done; }, waitsForLast ? last : JobHandle());
        }
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (done < scheduled) ASSERT_LT(std::chrono::steady_clock::now(), deadline) << round;
    }
}

TEST_F(JobsTest, StartsAfterJobThatMainThreadFinished) {
    // `Complete` runs the first job on the main thread, unless a worker was faster. Repeat this until the main thread
    // has done it ten times.
    const auto main = std::this_thread::get_id();
    for (int endedByMain = 0; endedByMain < 10;) {
        std::atomic<bool> done = false;
        const JobHandle first = Jobs::Schedule([&] {
            endedByMain += std::this_thread::get_id() == main;
            // Give the workers enough time to go to sleep.
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        });
        Jobs::Schedule([&] { done = true; }, first);
        first.Complete();
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!done) ASSERT_LT(std::chrono::steady_clock::now(), deadline) << "a worker should run the second job";
    }
}

TEST_F(JobsTest, ReportsCompletionWithoutWaiting) {
    EXPECT_TRUE(JobHandle().IsCompleted());
    std::atomic<bool> open = false;
    const JobHandle job = Jobs::Schedule([&] { open.wait(false); });
    RunFrames(3);
    EXPECT_FALSE(job.IsCompleted());
    open = true;
    open.notify_all();
    job.Complete();
    EXPECT_TRUE(job.IsCompleted());
}

TEST_F(JobsTest, WithoutThreadsRunsImmediatelyAndReportsCompletionInNextFrame) {
    Jobs::UseThreads(false);
    bool ran = false;
    const JobHandle job = Jobs::Schedule([&] { ran = true; });
    EXPECT_TRUE(ran);
    EXPECT_FALSE(job.IsCompleted());
    RunFrames(1);
    EXPECT_TRUE(job.IsCompleted());
}

TEST_F(JobsTest, CompletesAndLogsFailedJob) {
    Jobs::Schedule([] { throw Error("broken"); }).Complete();
    Debug::DeliverQueued();
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("broken")));
}

TEST_F(JobsTest, JoinedHandleStandsForAllJobs) {
    NativeArray<int> slots(4000);
    std::vector<JobHandle> jobs(1);
    for (size_t part = 0; part < 4; ++part) {
        jobs.push_back(Jobs::ScheduleParallel(1000, 7, [&slots, part](size_t i) { slots[part * 1000 + i] = 1; }));
    }
    int sum = 0;
    Jobs::Schedule([&] { sum = static_cast<int>(std::ranges::count(slots, 1)); }, Jobs::Join(jobs)).Complete();
    EXPECT_EQ(sum, 4000);
    EXPECT_TRUE(std::ranges::all_of(jobs, &JobHandle::IsCompleted));
}

}  // namespace Quillory
