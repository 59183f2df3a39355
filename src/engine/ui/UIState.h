#pragma once

#include <vector>

#include "engine/base/Ref.h"
#include "engine/base/Runtime.h"
#include "engine/ui/CanvasUpdate.h"

namespace Quillory {

/// What the toolkit keeps between its objects. Only its own files use it.
struct UIState : Tracked {
    /// Joins the frame.
    UIState();

    /// All that are enabled, nested ones too.
    std::vector<Canvas*> canvases;
    std::vector<Canvas*> roots;

    std::vector<Ref<RectTransform>> layouts;
    std::vector<Ref<Graphic>> graphics;
    bool running = false;

    /// Counts the changes of the draw lists; `built.meshes` counts those of the meshes in them.
    uint64_t drawRevision = 1;
    CanvasUpdate::Counts built;

    static UIState& Get() { return Runtime::State<UIState>(); }
    static void DrawChanged() { ++Get().drawRevision; }
};

}  // namespace Quillory
