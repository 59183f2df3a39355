#pragma once

#include <span>

#include "engine/base/Ref.h"

namespace Quillory {

class Canvas;
class Graphic;
class RectTransform;

/// Updates the UI in each frame, after `LateUpdate`: fits root canvases to the screen, then updates the layouts and
/// meshes that have changed.
class CanvasUpdate {
public:
    /// Updates the UI immediately.
    static void Run();

    /// Returns the rectangles whose layouts will be rebuilt in the next update.
    static std::span<const Ref<RectTransform>> LayoutQueue();
    /// Returns the graphics whose meshes will be rebuilt in the next update.
    static std::span<const Ref<Graphic>> GraphicQueue();

    /// Returns a number that changes whenever the UI may look different. Changes inside a material or texture don't
    /// count.
    static uint64_t Revision();

    struct Counts {
        uint64_t layouts = 0, meshes = 0, drawLists = 0;
    };
    /// Returns how many layouts, meshes and draw lists have been rebuilt so far.
    static Counts RebuildCounts();
};

}  // namespace Quillory
