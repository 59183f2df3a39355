#pragma once

#include "engine/render/Renderer.h"

namespace Quillory {

/// Manages the renderers that `XRayEffect` shows through walls.
class XRayRendererCollecion final : public Component {
public:
    /// Copy of `IsEnableXRay`, updated every frame.
    bool IsXRay = false;

    static bool& IsEnableXRay();
    /// Returns all renderers that are shown through walls. Destroyed renderers stay in the list until another one is
    /// added or removed.
    static const std::vector<Ref<Renderer>>& RendererList();
    static void AddToRenderList(Renderer* renderer);
    static void RemoveFromRenderList(const Renderer* renderer);

protected:
    void Update() override { IsXRay = IsEnableXRay(); }
};

}  // namespace Quillory
