#pragma once

#include "engine/ui/Canvas.h"

namespace Quillory {

/// Creates the draw list of a root canvas from the object tree.
class DrawListBuilder {
public:
    static void Build(const Canvas& root, std::vector<DrawItem>& items);

private:
    /// State that an object passes on to its children.
    struct Inherited {
        /// Combined alpha of all canvas groups.
        float alpha = 1;
        /// Intersection of all `RectMask` rectangles, in the units of the root canvas.
        std::optional<Rect> clip;
        /// Number of stencil masks that contain the object.
        int stencilDepth = 0;
    };

    DrawListBuilder(const Canvas& canvas, std::vector<DrawItem>& items);

    /// Adds the graphics of an object and its descendants.
    void Visit(const Transform& transform, Inherited state);
    void VisitActiveChildren(const Transform& transform, const Inherited& state);
    /// Adds a graphic to the draw list, unless it is invisible. `state` is inherited from the graphic's ancestors.
    /// `isMask` is true if the graphic defines the visible area of its descendants. It is then needed even if it is
    /// transparent.
    void Add(Graphic& graphic, const Inherited& state, bool isMask);

    /// The canvas to draw: the root canvas, or a nested one that overrides sorting.
    const Canvas& mCanvas;
    const Transform& mRoot;
    std::vector<DrawItem>& mItems;
    /// Contains the values that are the same for all items of the canvas.
    DrawItem mCommon;
};

}  // namespace Quillory
