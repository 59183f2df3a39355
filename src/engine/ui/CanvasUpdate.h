#pragma once

#include <span>

#include "engine/base/Ref.h"

namespace Quillory {

class Canvas;
class Graphic;
class RectTransform;

/// The UI's part of each frame, after `LateUpdate`. Fits root canvases to the screen, then rebuilds marked layouts,
/// outer ones first, and then marked meshes.
class CanvasUpdate {
public:
    /// Runs the UI's part of the frame immediately.
    static void Run();

    /// Returns the rectangles whose layouts are marked for the next rebuild.
    static std::span<const Ref<RectTransform>> LayoutQueue();
    /// Returns the graphics whose meshes are marked for the next rebuild.
    static std::span<const Ref<Graphic>> GraphicQueue();

    /// Returns a number that changes whenever the UI may look different, except when a material or texture has changed.
    static uint64_t Revision();

    struct Counts {
        uint64_t layouts = 0, meshes = 0, drawLists = 0;
    };
    /// Returns the number of rebuilds so far.
    static Counts Built();
};

}  // namespace Quillory
