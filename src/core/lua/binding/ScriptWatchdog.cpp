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
    /// Time between two checks.
    std::chrono::duration<float> pause;
    Delegate<void()> interrupt;
    std::mutex lock;
    std::condition_variable wake;
    bool stopped = false;
    std::thread thread;

    /// Value of `mCall` at the last check.
    uint32_t call = 0;
    /// Number of checks that have found this call running a script.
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
    // A call times out once `kMaxChecks` checks have found it running a script, so this many must fit into the limit.
    mWatcher->pause = std::chrono::duration<float>(limit / kMaxChecks);
    mWatcher->interrupt = interrupt;

    // On its own thread, call `Check` after each pause until `Stop` is called.
    mWatcher->thread = std::thread([this] {
        std::unique_lock guard(mWatcher->lock);
        while (!mWatcher->wake.wait_for(guard, mWatcher->pause, [this] { return mWatcher->stopped; })) Check();
    });
}

// Runs regularly on the watchdog's own thread. In the meantime, the main thread changes `mCall` when a call begins or
// ends, and sets `mHasRun` when a script runs. If it does so during this function, the call may time out one check
// earlier or later, which doesn't matter.
void ScriptWatchdog::Check() {
    const uint32_t call = mCall;
    if (call != mWatcher->call) mWatcher->checks = 0;
    mWatcher->call = call;

    // `mCall` is odd during a call.
    const bool isCalling = call % 2 == 1;
    // False if a single native function has been running since the last check. That time doesn't count.
    const bool scriptHasRun = mHasRun.exchange(false) || InScript();
    if (!isCalling || !scriptHasRun) return;

    ++mWatcher->checks;
    if (mWatcher->checks < kMaxChecks) return;
    // If this call has just ended, `HasTimedOut` returns false, because `mCall` has changed.
    mTimedOutCall = call;
    mWatcher->interrupt();
}

}  // namespace Quillory
