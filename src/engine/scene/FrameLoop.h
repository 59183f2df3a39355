#pragma once

#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Ref.h"

namespace Quillory {

class Component;
enum class FramePhase;

/// The places of a frame at which the parts of the engine do their work, in their order.
enum class FrameStage {
    /// What a window has heard becomes keys and fingers; then those count, then they raise pointer events.
    Devices,
    Input,
    Pointer,
    /// Then the start callbacks. These two come with each fixed step, after its callbacks and ahead of its routines.
    Physics,
    Contacts,
    /// After the frame callbacks, delayed calls and routines.
    Tweens,
    Timelines,
    Animation,
    Ragdolls,
    /// After the late callbacks.
    CameraBrain,
    Particles,
    /// Ahead of the end of what is doomed, for who has something to take back from it. Both come once more with the
    /// frame's end; here they are ahead of the layout, so that what is doomed is not shown once more.
    Farewell,
    Layout,
    CameraNotices,
    /// Then the routines that wait for the end of the frame.
    Draw,
};

/// Runs the scene frame by frame.
class FrameLoop {
public:
    /// One frame of the given unscaled length.
    static void RunFrame(float length);
    /// Only what the start of a frame asks of the outside: sockets, downloads, finished background work.
    static void Poll();

    static void Pause(bool paused);
    /// Tells every component, in order of creation. Once a run.
    static void Quit();
    /// Destroys all objects; the run is over.
    static void Shutdown();

    /// Called at that stage of every frame, in the order of subscription, until its target is gone. A state of the
    /// `Runtime` adds its step when it is made.
    static void Add(FrameStage stage, const Delegate<void()>& step);
    /// A step of the stage `Physics` that is told its length.
    static void OnPhysics(const Delegate<void(float)>& step);
    /// Called by `Poll`.
    static void OnPoll(const Delegate<void()>& poll);

private:
    static void RunStages(FrameStage first, FrameStage last);
    static void RunDelayedCalls();
    static void StartNew();
    static void RunFixedSteps();
    template <FramePhase Phase>
    static void Call(const char* name);
    static void DestroyDoomed();
    /// Frees what was destroyed; no callback may be running.
    static void Bury();
    static std::vector<Ref<Component>> AllByAge();
};

}  // namespace Quillory
