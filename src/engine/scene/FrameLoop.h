#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Ref.h"

namespace Quillory {

class Component;
enum class FramePhase;

/// Runs the scene frame by frame: start callbacks, fixed steps, frame callbacks, routines, late callbacks, drawing,
/// routines waiting for the end of the frame, deferred destruction.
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

    /// Called inside the frame in the order of subscription: after the fixed callbacks (physics), and for drawing.
    static void OnPhysics(const Delegate<void(float)>& step);
    static void OnDraw(const Delegate<void()>& draw);
    /// Called by `Poll`.
    static void OnPoll(const Delegate<void()>& poll);

private:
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
