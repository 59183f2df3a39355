#pragma once

#include <span>

#include "engine/base/Ref.h"

namespace Quillory {

class Canvas;
class Graphic;
class RectTransform;

/// The toolkit's step of a frame, after the late callbacks: root canvases are fitted, then marked layouts are rebuilt,
/// outer ones first, then marked meshes.
class CanvasUpdate {
public:
    /// The same at once.
    static void Run();

    /// What waits for the step.
    static std::span<const Ref<RectTransform>> LayoutQueue();
    static std::span<const Ref<Graphic>> GraphicQueue();

    /// Another number after anything that may change the picture: a renderer keeps its batches until then. Materials
    /// and textures tell their own changes.
    static uint64_t Revision();

    struct Counts {
        uint64_t layouts = 0, meshes = 0, drawLists = 0;
    };
    /// How many were built so far.
    static Counts Built();
};

}  // namespace Quillory
