#pragma once

#include <atomic>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Tells when one call into the scripts runs too long. A long stay in native code counts as a short one.
class ScriptWatch {
public:
    ScriptWatch();
    ~ScriptWatch();

    /// Starts to watch: a call of more than `limit` seconds has `interrupt` called on another thread until it ends.
    void Start(float limit, const Delegate<void()>& interrupt);
    /// Ends the watch: from here on there is no interruption.
    void Stop();

    void BeginCall() { mCall.store(mCall.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed); }
    void EndCall() { BeginCall(); }
    /// Whether the current call is the one that was interrupted.
    bool Overdue() const { return mOverdue == mCall; }

    /// Tells whether a script runs rather than native code that it called; returns what was so before.
    bool SetInScript(bool inScript) {
        const bool before = InScript();
        mInScript.store(inScript, std::memory_order_relaxed);
        if (inScript) mCameBack.store(true, std::memory_order_relaxed);
        return before;
    }
    bool InScript() const { return mInScript.load(std::memory_order_relaxed); }

private:
    struct Watcher;

    void Look();

    /// Counts the begins and ends of calls, so it is odd during a call.
    std::atomic<uint32_t> mCall = 0;
    std::atomic<uint32_t> mOverdue = 0;
    std::atomic<bool> mInScript = false;
    /// Whether a script has run since the last look.
    std::atomic<bool> mCameBack = false;
    std::unique_ptr<Watcher> mWatcher;
};

}  // namespace Quillory
