#pragma once

#include "engine/base/Guarded.h"
#include "engine/base/Runtime.h"
#include "engine/base/StableList.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// What the scene keeps between its objects. Only the files of this folder use it.
struct SceneState {
    std::vector<Transform*> roots;
    uint64_t serials = 0;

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
    StableList<Delegate<void(float)>> physics;
    StableList<Delegate<void()>> draws;
    bool quitTold = false;

    static SceneState& Get() { return Runtime::State<SceneState>(); }
};

}  // namespace Quillory
