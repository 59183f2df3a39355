#pragma once

#include <atomic>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Detects script calls that take too long. Time spent inside a single long native function doesn't count, but time
/// spent in many short ones does.
class ScriptWatchdog {
public:
    ScriptWatchdog();
    ~ScriptWatchdog();

    /// Starts watching. If a call takes more than `limit` seconds, `interrupt` is called repeatedly on another thread
    /// until the call ends.
    void Start(float limit, const Delegate<void()>& interrupt);
    /// Stops watching. `interrupt` will not be called any more.
    void Stop();

    void BeginCall() { mCall.store(mCall.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed); }
    void EndCall() { BeginCall(); }
    /// Whether the current call has exceeded the limit.
    bool HasTimedOut() const { return mTimedOutCall == mCall; }

    /// Sets whether a script is running, as opposed to native code that it has called. Returns the previous value.
    bool SetInScript(bool inScript) {
        const bool before = InScript();
        mInScript.store(inScript, std::memory_order_relaxed);
        if (inScript) mHasRun.store(true, std::memory_order_relaxed);
        return before;
    }
    bool InScript() const { return mInScript.load(std::memory_order_relaxed); }

private:
    struct Watcher;

    void Check();

    /// Incremented when a call begins and when it ends, so it is odd during a call.
    std::atomic<uint32_t> mCall = 0;
    std::atomic<uint32_t> mTimedOutCall = 0;
    std::atomic<bool> mInScript = false;
    /// Whether a script has run since the last check.
    std::atomic<bool> mHasRun = false;
    std::unique_ptr<Watcher> mWatcher;
};

}  // namespace Quillory
