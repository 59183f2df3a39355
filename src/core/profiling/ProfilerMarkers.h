#pragma once

#include <typeinfo>

#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Runtime.h"

namespace Quillory {

/// A callback to insert before or after a step of the frame loop. Unused: the game measures with `ProfilerSample`.
struct FrameLoopEntry {
    const std::type_info* type;
    void (*updateFunction)();
};

/// Starts the profiler for a step of the frame loop. T identifies the step.
template <class T>
struct CustomProfilerMarkerStart {
    StopwatchProfiler* m_kCurrentProfiler = nullptr;

    static void UpdateFunction() {
        if (auto* profiler = Runtime::State<CustomProfilerMarkerStart>().m_kCurrentProfiler) profiler->Start();
    }
};

/// Stops the profiler for a step of the frame loop. T identifies the step.
template <class T>
struct CustomProfilerMarkerEnd {
    StopwatchProfiler* m_kCurrentProfiler = nullptr;

    static void UpdateFunction() {
        if (auto* profiler = Runtime::State<CustomProfilerMarkerEnd>().m_kCurrentProfiler) profiler->Stop();
    }
};

/// Creates a `FrameLoopEntry` for the named profiler. T determines whether the entry starts or stops the profiler: for
/// example, `CustomProfilerMarkerStart<TAG_AIUpdate>` starts it.
template <class T>
struct CreateProfilerMarker {
    static FrameLoopEntry GetNewSystem(std::string_view kWatchFuncName) {
        Runtime::State<T>().m_kCurrentProfiler = ProfilerFactory::GetProfiler(kWatchFuncName);
        return {&typeid(T), &T::UpdateFunction};
    }
};

// clang-format off
struct TAG_AIUpdate { static constexpr auto NAME = "AIUpdate"; };
struct TAG_DirectorUpdateAnimationBegin { static constexpr auto NAME = "DirectorUpdateAnimationBegin"; };
struct TAG_DirectorUpdateAnimationEnd { static constexpr auto NAME = "DirectorUpdateAnimationEnd"; };
struct TAG_ParticleSystemBeginUpdateAll { static constexpr auto NAME = "ParticleSystemBeginUpdateAll"; };
struct TAG_ParticleSystemEndUpdateAll { static constexpr auto NAME = "ParticleSystemEndUpdateAll"; };
struct TAG_PhysicsFixedUpdate { static constexpr auto NAME = "PhysicsFixedUpdate"; };
struct TAG_PlayerCleanupCachedData { static constexpr auto NAME = "PlayerCleanupCachedData"; };
struct TAG_PlayerUpdateCanvases { static constexpr auto NAME = "PlayerUpdateCanvases"; };
struct TAG_UpdateAllRenderers { static constexpr auto NAME = "UpdateAllRenderers"; };
// clang-format on

}  // namespace Quillory
