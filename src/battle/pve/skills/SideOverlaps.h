#pragma once

#include <array>
#include <map>
#include <span>
#include <vector>

#include "engine/math/Color.h"
#include "engine/scenery/BoxOctree.h"

namespace Quillory {

class Transform;

/// Called for each box that an octree query finds. Collects the numbers that were stored with the boxes.
struct BulletWithstandAABBCollector {
    std::vector<int32_t>& entityIndexes;

    void operator()(int32_t value, const Bounds&) const { entityIndexes.push_back(value); }
};

/// A query for all boxes that overlap `posBound`. The caller chooses the ID.
struct OverlapProbe {
    Bounds posBound;
    int32_t id = 0;
};

/// `Execute(i)` finds the boxes that overlap `bullets[i]`, and fills `results[i]` with the numbers stored with these
/// boxes.
struct BulletWithstandCheckJobSingle {
    std::span<const OverlapProbe> bullets;
    const BoxOctree& ocTree;
    std::span<std::vector<int32_t>> results;

    void Execute(size_t i) const;
};

/// `Execute(i)` finds the boxes that overlap `bullets[i]`, and appends the numbers stored with these boxes to the list
/// `results[bullets[i].id]`. Does nothing if this list doesn't exist. Don't call `Execute` for two probes with the same
/// ID at the same time.
struct BulletWithstandCheckJob {
    std::span<const OverlapProbe> bullets;
    const BoxOctree& ocTree;
    std::map<int32_t, std::vector<int32_t>>& results;

    void Execute(size_t i) const;
};

/// Finds the boxes on the monsters' side that overlap probes on the players' side, and vice versa.
class SideOverlaps {
public:
    enum Side { Role, Monster };

    /// Removes all boxes and probes. Returns false if the scene isn't ready for the check, because its meshes haven't
    /// been combined yet. In this case, nothing may be added.
    bool ClearIfSceneIsReady();
    void Add(Side side, const Bounds& box, int32_t value) { mSides[side].tree.Insert(box, value); }
    void AddProbe(Side side, const OverlapProbe& probe) { mSides[side].probes.push_back(probe); }

    /// Calls `visit(ID of the probe, value of the box)` for each overlap, first for the probes of the players' side.
    template <class Visit>
    void ForEachOverlap(Visit&& visit) {
        for (const Side side : {Role, Monster}) {
            const auto found = Check(side);
            for (size_t i = 0; i < found.size(); ++i) {
                for (const int32_t value : found[i]) visit(mSides[side].probes[i].id, value);
            }
        }
    }

    /// Draw the edges of a box, for debugging.
    static void _drawDebugCube(const Bounds& box, const Color& color, float seconds = 0);
    static void _drawDebugCube(const Transform& at, const Vector3& size, const Color& color, float seconds = 0);

private:
    static constexpr size_t AgentPerJob = 5;

    struct Boxes {
        BoxOctree tree;
        std::vector<OverlapProbe> probes;
    };

    /// Returns a list for each probe of this side: the values of the other side's boxes that overlap the probe. Empty
    /// if the other side has no boxes. The result is valid until the next call.
    std::span<const std::vector<int32_t>> Check(Side side);

    std::array<Boxes, 2> mSides;
    std::vector<std::vector<int32_t>> mFound;
};

}  // namespace Quillory
