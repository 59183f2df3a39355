#pragma once

#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Runs layout groups and fitters, from the outside in: first for all widths, then for all heights.
class LayoutRebuilder {
public:
    /// Queues the layout that the rectangle belongs to, starting at the outermost group of an unbroken chain of groups
    /// above it. Without a group above, queues the rectangle itself if it has a group or a fitter.
    static void Mark(RectTransform& rectangle);
    /// Immediately rebuilds the layouts of the rectangle and of all active rectangles below it.
    static void RebuildNow(RectTransform& rectangle);

    /// Rebuilds all marked layouts, outer ones first. Does nothing during a rebuild.
    static void RebuildMarked();

    /// Combines the sizes of all elements on the object. The result has no negative values, and its `preferred` is at
    /// least `min`.
    static LayoutSizes SizesOf(const RectTransform& rectangle, Axis axis);
    static float PreferredWidth(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Horizontal).preferred;
    }
    static float PreferredHeight(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Vertical).preferred;
    }

    /// Returns a number that is unique for each axis of each rebuild, and 0 at other times. While it stays the same,
    /// layout groups reuse their measurements.
    static uint64_t Pass();

private:
    /// Rebuilds the layouts that are marked now. Those that get marked in the meantime stay in the queue.
    static void RebuildRound();
    static void Rebuild(RectTransform& root);
    static void Arrange(RectTransform& rectangle, Axis axis);
};

}  // namespace Quillory
