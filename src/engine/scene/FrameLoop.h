#pragma once

#include "engine/base/Delegate.h"

namespace Quillory {

/// Runs the scene frame by frame: start callbacks, fixed steps, frame callbacks, routines, late callbacks, drawing,
/// routines waiting for the end of the frame, deferred destruction.
class FrameLoop {
public:
    /// One frame of the given unscaled length.
    static void RunFrame(float length);

    static void Pause(bool paused);
    /// Tells every component, in order of creation. Once a run.
    static void Quit();
    /// Destroys all objects; the run is over.
    static void Shutdown();

    /// Called inside the frame in the order of subscription: after the fixed callbacks (physics), and for drawing.
    static void OnPhysics(const Delegate<void(float)>& step);
    static void OnDraw(const Delegate<void()>& draw);
    /// Called ahead of everything else of a frame: sockets, downloads, finished background work.
    static void OnPoll(const Delegate<void()>& poll);
};

}  // namespace Quillory
