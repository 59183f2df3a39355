#pragma once

#include <vector>

#include "engine/base/Ref.h"

namespace Quillory {

class Camera;
class Component;
class Renderer;

/// Finds out each frame what the cameras see, and tells the components. Only the files of this folder use it.
struct RenderNotices : Tracked {
    RenderNotices();
    static RenderNotices& Get();

    void RenderNow(Camera& camera);

    /// Those that are switched on.
    std::vector<Camera*> cameras;
    std::vector<Renderer*> renderers;
    std::vector<Ref<Camera>> drawn;

private:
    void BeforeDrawing();
    void Draw();
    void ListDrawn();
    void Prepare(Camera& camera);
    void Cull(Camera& camera);
    void TellInvisible();
    /// All running components on the object of this one.
    static void Tell(const Component& beside, void (Component::*notice)(), const char* name);

    std::vector<Camera*> mBases;
    /// Those that were told that they are visible.
    std::vector<Ref<Renderer>> mVisible, mGone;
    uint64_t mCullings = 0;
};

}  // namespace Quillory
