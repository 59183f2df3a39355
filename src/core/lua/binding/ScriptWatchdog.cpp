#include "core/lua/binding/ScriptWatchdog.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace Quillory {

namespace {

/// Number of checks after which a call times out. Checks are counted instead of seconds, so that calls don't time out
/// while a debugger has stopped the process.
constexpr int kMaxChecks = 10;

}  // namespace

struct ScriptWatchdog::Watcher {
    std::chrono::duration<float> pause;
    Delegate<void()> interrupt;
    std::mutex lock;
    std::condition_variable wake;
    bool stopped = false;
    std::thread thread;

    uint32_t call = 0;
    int checks = 0;
};

ScriptWatchdog::ScriptWatchdog() = default;

ScriptWatchdog::~ScriptWatchdog() {
    Stop();
}

void ScriptWatchdog::Stop() {
    if (!mWatcher) return;
    {
        std::lock_guard guard(mWatcher->lock);
        mWatcher->stopped = true;
    }
    mWatcher->wake.notify_one();
    // There is no thread if the system failed to start one.
    if (mWatcher->thread.joinable()) mWatcher->thread.join();
    mWatcher = nullptr;
}

void ScriptWatchdog::Start(float limit, const Delegate<void()>& interrupt) {
    mWatcher = std::make_unique<Watcher>();
    mWatcher->pause = std::chrono::duration<float>(limit / kMaxChecks);
    mWatcher->interrupt = interrupt;
    mWatcher->thread = std::thread([this] {
        std::unique_lock guard(mWatcher->lock);
        while (!mWatcher->wake.wait_for(guard, mWatcher->pause, [this] { return mWatcher->stopped; })) Check();
    });
}

void ScriptWatchdog::Check() {
    const uint32_t call = mCall;
    if (call != mWatcher->call) mWatcher->checks = 0;
    mWatcher->call = call;
    const bool ran = mHasRun.exchange(false) || InScript();
    if (call % 2 == 0 || !ran || ++mWatcher->checks < kMaxChecks) return;
    mTimedOutCall = call;
    mWatcher->interrupt();
}

}  // namespace Quillory
