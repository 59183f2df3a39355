#pragma once

#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Lets groups and fitters do their work: all widths, outside in, then all heights.
class LayoutRebuilder {
public:
    /// Queues the outermost group that reaches the rectangle through nothing but groups, or else the rectangle itself
    /// if it has a group or a fitter.
    static void Mark(RectTransform& rectangle);
    /// The rectangle and all active ones below it.
    static void RebuildNow(RectTransform& rectangle);

    /// All that is marked, outer layouts first; not from inside a rebuild.
    static void RebuildMarked();

    /// What the elements on the object come to: nothing is negative, and the preferred size is at least the least.
    static LayoutSizes SizesOf(const RectTransform& rectangle, Axis axis);
    static float PreferredWidth(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Horizontal).preferred;
    }
    static float PreferredHeight(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Vertical).preferred;
    }

    /// Another number for each axis of each rebuild, 0 outside: for as long, a group keeps what it has measured.
    static uint64_t Pass();

private:
    /// One round: what is marked meanwhile stays in the queue.
    static void RebuildRound();
    static void Rebuild(RectTransform& root);
    static void Arrange(RectTransform& rectangle, Axis axis);
};

}  // namespace Quillory
