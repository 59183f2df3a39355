#pragma once

#include "engine/base/Guarded.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// What `Component::Invoke` has asked for.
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

/// What the scene keeps between its objects. Only the files of this folder use it.
struct SceneState {
    std::vector<Transform*> roots;
    /// The scene that takes new roots; see `Scenes`.
    int32_t activeScene = 0;
    StableList<DelayedCall> delayedCalls;

    /// New, or active again for the first time: their start callback comes with the next frame.
    std::vector<Component*> waitForStart;
    /// The callers of each phase, in order of creation. They change only between the phases.
    std::vector<Component*> phases[3];
    bool phasesChanged = false;

    /// Above zero, creation hooks wait until everything is in place.
    int assemblies = 0;
    std::vector<Component*> waitForAwake;

    std::vector<Ref<SceneObject>> doomedObjects;
    std::vector<Ref<Component>> doomedComponents;
    /// Destroyed, but a callback may still be inside: freed at the end of the frame.
    std::vector<std::unique_ptr<SceneObject>> deadObjects;
    std::vector<std::unique_ptr<Component>> deadComponents;

    StableList<Delegate<void()>> polls;
    StableList<Delegate<void()>> stages[static_cast<int>(FrameStage::Draw) + 1];
    bool quitTold = false;

    static SceneState& Get() { return Runtime::State<SceneState>(); }
};

}  // namespace Quillory
