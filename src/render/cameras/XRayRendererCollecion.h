#pragma once

#include "engine/render/Renderer.h"

namespace Quillory {

/// The renderers that `XRayEffect` shows through walls.
class XRayRendererCollecion final : public Component {
public:
    /// `IsEnableXRay` as it was in this frame.
    bool IsXRay = false;

    static bool& IsEnableXRay();
    /// All renderers that are shown through walls. Destroyed ones leave with the next change.
    static const std::vector<Ref<Renderer>>& RendererList();
    static void AddToRenderList(Renderer* renderer);
    static void RemoveFromRenderList(const Renderer* renderer);

protected:
    void Update() override { IsXRay = IsEnableXRay(); }
};

}  // namespace Quillory
