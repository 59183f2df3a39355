#pragma once

#include <array>

#include "engine/drawing/FramePlan.h"

namespace Quillory {

/// Joins draws that differ only in where they are: the device draws all copies of a mesh in one go. A later one moves
/// forward to the first of its kind, unless that could be seen.
class CopyDraws {
public:
    /// Among the draws of the last pass, from this one on.
    void Join(FramePlan& plan, size_t first);

private:
    /// Draws that become one.
    struct Kind {
        /// Its first draw.
        size_t draw;
        uint32_t copies = 1;
        /// The next one of the same hash; -1 for none.
        int next = -1;
        /// Where the next copy's matrix goes.
        size_t row = 0;
    };

    int KindOf(const FramePlan& plan, size_t draw);
    bool MayMoveTo(const FramePlan& plan, size_t kind);

    std::vector<Kind> mKinds;
    /// Of each draw.
    std::vector<int> mKindOf;
    /// The latest kind of each hash.
    std::array<int, 256> mLatest;
    /// From the first to before the second, the kinds may be drawn in any order. The later ones are not judged yet.
    size_t mLoose = 0, mJudged = 0;
};

}  // namespace Quillory
