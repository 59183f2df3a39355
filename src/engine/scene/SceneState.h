#pragma once

#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// A pending method call that was scheduled with `Component::Invoke`.
struct DelayedCall {
    Ref<Component> target;
    std::string method;
    double time;
    uint64_t sinceFrame;
    int32_t id = NextInstanceId();

    bool Is(const Component* component, std::string_view name) const {
        return target.Get() == component && (name.empty() || name == method);
    }
};

/// Global state of the scene. Only used by this folder and `Scenes`.
struct SceneState {
    std::vector<Transform*> roots;
    /// The scene that new roots belong to; see `Scenes`.
    int32_t activeScene = 0;
    StableList<DelayedCall> delayedCalls;

    /// Enabled components whose `Start` is called at the beginning of the next frame.
    std::vector<Component*> waitForStart;
    /// The components to call in each `FramePhase`, in order of creation. The lists only change between phases.
    std::vector<Component*> phases[3];
    /// Whether `phases` or `waitForStart` may contain destroyed components. `FrameLoop::FreeDestroyed` removes them.
    bool listsHaveDestroyed = false;

    /// Number of existing `PostponeAwake` objects. `Awake` is postponed while it isn't 0.
    int awakeDeferrals = 0;
    std::vector<Component*> waitForAwake;

    std::vector<Ref<SceneObject>> doomedObjects;
    std::vector<Ref<Component>> doomedComponents;
    /// Destroyed objects and components. One of their callbacks may still be running, so they are freed at the end of
    /// the frame.
    std::vector<std::unique_ptr<SceneObject>> deadObjects;
    std::vector<std::unique_ptr<Component>> deadComponents;

    StableList<Delegate<void()>> polls;
    StableList<Delegate<void()>> stages[static_cast<int>(FrameStage::Draw) + 1];
    bool hasQuit = false;

    static SceneState& Get() { return Runtime::State<SceneState>(); }
};

}  // namespace Quillory
