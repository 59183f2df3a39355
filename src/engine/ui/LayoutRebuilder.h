#pragma once

#include "engine/ui/LayoutElement.h"

namespace Quillory {

/// Updates layout groups and content size fitters, parents before their children. All widths are set before the
/// heights.
class LayoutRebuilder {
public:
    /// Requests an update of the layout that the rectangle belongs to. To find the outermost one, goes up the object
    /// tree as long as the parent has a layout group. Does nothing if the rectangle isn't part of a layout.
    static void Mark(RectTransform& rectangle);
    /// Immediately updates the layouts of the rectangle and of all its active descendants.
    static void RebuildNow(RectTransform& rectangle);

    /// Updates all layouts for which `Mark` was called, parents before their children. Does nothing if a layout is
    /// already being updated.
    static void RebuildMarked();

    /// Returns the minimum, preferred and flexible size of the object, combined from all its components. The result has
    /// no negative values, and `preferred` is at least `min`.
    static LayoutSizes SizesOf(const RectTransform& rectangle, Axis axis);
    static float PreferredWidth(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Horizontal).preferred;
    }
    static float PreferredHeight(const RectTransform& rectangle) {
        return SizesOf(rectangle, Axis::Vertical).preferred;
    }

    /// Returns the number of the current layout pass; 0 if no layout is being updated. During a pass, layout groups
    /// reuse their measurements.
    static uint64_t Pass();

private:
    /// Updates all layouts in the queue. Layouts that are added during the update are left for the next round.
    static void RebuildRound();
    /// Updates the layout that starts at this rectangle: first all widths, then all heights. Does nothing if the
    /// rectangle has no layout group or content size fitter.
    static void Rebuild(RectTransform& root);
    /// Updates the layouts of all active descendants. `childrenAreUpdated` is whether the direct children have already
    /// been updated, as part of their parent's layout.
    static void RebuildBelow(const Transform& transform, bool childrenAreUpdated);
    /// Updates a rectangle and its descendants along an axis. Stops at rectangles without a layout.
    static void Arrange(RectTransform& rectangle, Axis axis);
};

}  // namespace Quillory
