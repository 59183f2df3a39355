#pragma once

#include <span>

#include "engine/base/Ref.h"

namespace Quillory {

class Canvas;
class Graphic;
class RectTransform;

/// Updates the UI in each frame, after `LateUpdate`: fits root canvases to the screen, rebuilds marked layouts, outer
/// ones first, and then marked meshes.
class CanvasUpdate {
public:
    /// Updates the UI immediately.
    static void Run();

    /// Returns the rectangles whose layouts are marked for the next rebuild.
    static std::span<const Ref<RectTransform>> LayoutQueue();
    /// Returns the graphics whose meshes are marked for the next rebuild.
    static std::span<const Ref<Graphic>> GraphicQueue();

    /// Returns a number that changes whenever the UI may look different, unless only the contents of a material or
    /// texture have changed.
    static uint64_t Revision();

    struct Counts {
        uint64_t layouts = 0, meshes = 0, drawLists = 0;
    };
    /// Returns the number of rebuilds so far.
    static Counts Built();
};

}  // namespace Quillory
