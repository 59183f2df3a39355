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

    /// Number of changes to the draw lists. Changes to meshes are counted by `built.meshes`.
    uint64_t drawRevision = 1;
    CanvasUpdate::Counts built;

    static UIState& Get() { return Runtime::State<UIState>(); }
    static void DrawChanged() { ++Get().drawRevision; }
};

}  // namespace Quillory
