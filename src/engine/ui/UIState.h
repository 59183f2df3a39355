#pragma once

#include <vector>

#include "engine/base/Ref.h"
#include "engine/base/Runtime.h"
#include "engine/ui/CanvasUpdate.h"

namespace Quillory {

/// Global state of the UI. Only for use in this folder.
struct UIState : Tracked {
    /// Adds the UI update to the frame loop.
    UIState();

    /// All enabled canvases, including nested ones.
    std::vector<Canvas*> canvases;
    std::vector<Canvas*> roots;

    std::vector<Ref<RectTransform>> layouts;
    std::vector<Ref<Graphic>> graphics;
    bool running = false;

    /// Increases with every change that affects the draw lists, except for new meshes, which `rebuildCounts.meshes`
    /// counts.
    uint64_t drawRevision = 1;
    CanvasUpdate::Counts rebuildCounts;

    static UIState& Get() { return Runtime::State<UIState>(); }
    static void DrawChanged() { ++Get().drawRevision; }
};

}  // namespace Quillory
