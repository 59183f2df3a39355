#pragma once

#include <vector>

#include "engine/base/Ref.h"

namespace Quillory {

class Camera;
class Component;
class Renderer;

/// Renders each frame: determines what each camera can see, calls the rendering callbacks of components, and lets the
/// graphics device draw. Only for use in this folder.
struct RenderLoop : Tracked {
    RenderLoop();
    static RenderLoop& Get();

    /// Draws the image of one camera immediately, with all callbacks. See `Camera::Render`.
    void RenderNow(Camera& camera);

    /// All enabled cameras, in order of their instance IDs.
    std::vector<Camera*> cameras;
    /// All enabled renderers.
    std::vector<Renderer*> renderers;
    /// The cameras that `Camera::RenderOrder` returns.
    std::vector<Ref<Camera>> renderOrder;

private:
    /// Culls and calls the callbacks for all cameras. Runs in each frame, before `Draw`.
    void BeforeDrawing();
    void Draw();
    void UpdateRenderOrder();
    /// Culls, and calls all callbacks that come before the camera draws.
    void Prepare(Camera& camera);
    /// Finds the renderers that the camera sees, and those that cast shadows.
    void Cull(Camera& camera);
    /// Calls `OnBecameInvisible` for the renderers that no camera has seen in this frame.
    void NotifyInvisible();
    /// Calls `callback` on all enabled components that are on the same object as `sibling`.
    static void Notify(const Component& sibling, void (Component::*callback)(), const char* name);

    std::vector<Camera*> mBaseCameras;
    /// The renderers that have received `OnBecameVisible`, but not yet `OnBecameInvisible`.
    std::vector<Ref<Renderer>> mSeenRenderers;
    /// Buffer for the renderers that have just gone out of view.
    std::vector<Ref<Renderer>> mOutOfView;
    /// Number of calls of `Cull` so far. Identifies the current call.
    uint64_t mCullings = 0;
};

}  // namespace Quillory
