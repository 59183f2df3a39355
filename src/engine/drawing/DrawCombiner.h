#pragma once

#include <array>

#include "engine/drawing/FramePlan.h"

namespace Quillory {

/// Instancing: combines draw calls that differ only in their matrix into a single one, which draws several instances of
/// the mesh. Draw calls are only moved forward in the order if this doesn't change the image.
class DrawCombiner {
public:
    /// Combines draw calls in the last pass of `plan`, starting with the one at index `first`.
    void Combine(FramePlan& plan, size_t first);

private:
    /// A group of draw calls that are combined into one.
    struct Group {
        /// Index of the group's first draw call.
        size_t draw;
        uint32_t instanceCount = 1;
        /// Index of the next older group with the same hash; -1 if there is none.
        int nextOlder = -1;
        /// Index in `FramePlan::matrixRows` at which the matrix of the next instance is written.
        size_t nextRow = 0;
    };

    void RemoveGroups();
    /// Lets the first draw call of each group draw all instances, and reserves space for their matrices.
    void ReserveMatrices(FramePlan& plan);
    /// `first` is the index of the first draw call that may be combined.
    void StoreMatrices(FramePlan& plan, size_t first);
    /// Adds a draw call to an existing group if possible, otherwise to a new one. Returns the index of the group.
    int AddToGroup(const FramePlan& plan, size_t draw);
    /// Returns whether the next draw call may be drawn together with the given group, that is, before all newer groups,
    /// without changing the image.
    bool MayMoveTo(const FramePlan& plan, size_t group);

    std::vector<Group> mGroups;
    /// For each draw call, the index of its group.
    std::vector<int> mGroupOf;
    /// A hash table of the groups: for each hash, the index of the newest group, or -1. From there, `Group::nextOlder`
    /// leads to the other groups with the same hash.
    std::array<int, 256> mNewestGroup;
    /// All groups from this index on may be drawn in any order. Only takes the first `mCheckedGroups` into account.
    size_t mFirstReorderable = 0;
    size_t mCheckedGroups = 0;
};

}  // namespace Quillory
