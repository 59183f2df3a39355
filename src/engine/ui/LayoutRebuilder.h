#pragma once

#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Runs layout groups and fitters from the outside in: first for all widths, then for all heights.
class LayoutRebuilder {
public:
    /// Queues the outermost layout that the rectangle belongs to. To find it, goes up the tree as long as the parent
    /// has a layout group. Does nothing if the object found has neither a layout group nor a fitter.
    static void Mark(RectTransform& rectangle);
    /// Immediately rebuilds the layouts of the rectangle and of all active rectangles below it.
    static void RebuildNow(RectTransform& rectangle);

    /// Rebuilds all marked layouts, outer ones first. Does nothing during a rebuild.
    static void RebuildMarked();

    /// Combines the sizes that all components on the object set. The result has no negative values, and `preferred` is
    /// at least `min`.
    static LayoutSizes SizesOf(const RectTransform& rectangle, Axis axis);
    static float PreferredWidth(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Horizontal).preferred;
    }
    static float PreferredHeight(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Vertical).preferred;
    }

    /// Returns a number that is unique to one axis of one rebuild; 0 outside a rebuild. While it stays the same, layout
    /// groups reuse their measurements.
    static uint64_t Pass();

private:
    /// Rebuilds the layouts that are marked now. Layouts marked in the meantime stay in the queue.
    static void RebuildRound();
    static void Rebuild(RectTransform& root);
    static void Arrange(RectTransform& rectangle, Axis axis);
};

}  // namespace Quillory
