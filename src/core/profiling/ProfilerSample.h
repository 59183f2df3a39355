#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// Callbacks for an external profiler, called at the start and end of each `ProfilerSample`. Not set by default.
struct FrameProfiler {
    Delegate<void(const char* name)> begin;
    Delegate<void()> end;
};

/// Measures the scope in which it is declared, by reporting its start and end to the `FrameProfiler`.
class ProfilerSample {
public:
    explicit ProfilerSample(const char* name) {
        const auto& profiler = Runtime::State<FrameProfiler>();
        if (!profiler.begin) return;
        profiler.begin(name);
        mReported = true;
    }
    ~ProfilerSample() {
        if (mReported && Runtime::State<FrameProfiler>().end) Runtime::State<FrameProfiler>().end();
    }
    ProfilerSample(const ProfilerSample&) = delete;

private:
    bool mReported = false;
};

}  // namespace Quillory
