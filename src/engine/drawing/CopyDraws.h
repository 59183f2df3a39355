#pragma once

#include <array>

#include "engine/drawing/FramePlan.h"

namespace Quillory {

/// Combines draws that only differ in their matrix, so that the device draws all copies of a mesh at once. This moves
/// the later draws forward to the first one, unless the change would be visible.
class CopyDraws {
public:
    /// Combines draws of the plan's last pass, starting with the draw `first`.
    void Join(FramePlan& plan, size_t first);

private:
    /// A group of draws that become one.
    struct Kind {
        /// Index of the group's first draw.
        size_t draw;
        uint32_t copies = 1;
        /// Index of another kind with the same hash; -1 for none.
        int next = -1;
        /// Where to write the next copy's matrix.
        size_t row = 0;
    };

    int KindOf(const FramePlan& plan, size_t draw);
    bool MayMoveTo(const FramePlan& plan, size_t kind);

    std::vector<Kind> mKinds;
    /// For each draw, the index of its kind.
    std::vector<int> mKindOf;
    /// For each hash, the index of the newest kind.
    std::array<int, 256> mLatest;
    /// Kinds from `mFirstReorderable` to `mChecked` (excluded) may be drawn in any order. Later ones haven't been
    /// checked yet.
    size_t mFirstReorderable = 0, mChecked = 0;
};

}  // namespace Quillory
