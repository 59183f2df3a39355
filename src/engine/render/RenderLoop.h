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

    void RenderNow(Camera& camera);

    /// All enabled cameras, in order of their instance IDs.
    std::vector<Camera*> cameras;
    /// All enabled renderers.
    std::vector<Renderer*> renderers;
    /// The cameras that `Camera::RenderOrder` returns.
    std::vector<Ref<Camera>> renderOrder;

private:
    void BeforeDrawing();
    void Draw();
    void UpdateRenderOrder();
    void Prepare(Camera& camera);
    void Cull(Camera& camera);
    void NotifyInvisible();
    /// Calls `callback` on all enabled components that are on the same object as `sibling`.
    static void Notify(const Component& sibling, void (Component::*callback)(), const char* name);

    std::vector<Camera*> mBaseCameras;
    /// The renderers that have received `OnBecameVisible`, but not yet `OnBecameInvisible`.
    std::vector<Ref<Renderer>> mVisible;
    /// Buffer for the renderers that have just gone out of view.
    std::vector<Ref<Renderer>> mOutOfView;
    uint64_t mCullings = 0;
};

}  // namespace Quillory
