#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// A profiler that wants to see the pieces of a frame while they run; nobody listens unless one is put in.
struct FrameProfiler {
    Delegate<void(const char* name)> begin;
    Delegate<void()> end;
};

/// Shows the scope that it stands in to the `FrameProfiler`.
class ProfilerSample {
public:
    explicit ProfilerSample(const char* name) {
        const auto& profiler = Runtime::State<FrameProfiler>();
        if (!profiler.begin) return;
        profiler.begin(name);
        mShown = true;
    }
    ~ProfilerSample() {
        if (mShown && Runtime::State<FrameProfiler>().end) Runtime::State<FrameProfiler>().end();
    }
    ProfilerSample(const ProfilerSample&) = delete;

private:
    bool mShown = false;
};

}  // namespace Quillory
