#pragma once

#include <array>
#include <map>
#include <span>
#include <vector>

#include "engine/math/Color.h"
#include "engine/scenery/BoxOctree.h"

namespace Quillory {

class Transform;

/// Lists the boxes of an octree that overlap or touch a range.
struct BulletWithstandAABBCollector {
    std::vector<int32_t>& entityIndexes;

    void operator()(int32_t value, const Bounds&) const { entityIndexes.push_back(value); }
};

/// A box that looks for those of the other side, in the name of a bullet's row or of an action.
struct OverlapProbe {
    Bounds posBound;
    int32_t id = 0;
};

/// Each probe fills the list in its own slot.
struct BulletWithstandCheckJobSingle {
    std::span<const OverlapProbe> bullets;
    const BoxOctree& ocTree;
    std::span<std::vector<int32_t>> results;

    void Execute(size_t i) const;
};

/// Each probe appends to the list of its id, if there is one; so no two of one id may run at once.
struct BulletWithstandCheckJob {
    std::span<const OverlapProbe> bullets;
    const BoxOctree& ocTree;
    std::map<int32_t, std::vector<int32_t>>& results;

    void Execute(size_t i) const;
};

/// The boxes of the players' side and of the monsters': which of one side a probe of the other one touches.
class SideOverlaps {
public:
    enum Side { Role, Monster };

    /// Empties the boxes of both sides. False as long as the scene's meshes are not combined.
    bool Begin();
    void Add(Side side, const Bounds& box, int32_t value) { mSides[side].tree.Insert(box, value); }
    void AddProbe(Side side, const OverlapProbe& probe) { mSides[side].probes.push_back(probe); }

    /// Runs the jobs, then calls `visit(id of the probe, value of the box)`; for the probes of the players first.
    template <class Visit>
    void ForEachOverlap(Visit&& visit) {
        for (const Side side : {Role, Monster}) {
            const auto found = Check(side);
            for (size_t i = 0; i < found.size(); ++i) {
                for (const int32_t value : found[i]) visit(mSides[side].probes[i].id, value);
            }
        }
    }

    /// Draws the twelve edges of a box, for developers.
    static void _drawDebugCube(const Bounds& box, const Color& color, float seconds = 0);
    static void _drawDebugCube(const Transform& at, const Vector3& size, const Color& color, float seconds = 0);

private:
    static constexpr size_t AgentPerJob = 5;

    struct Boxes {
        BoxOctree tree;
        std::vector<OverlapProbe> probes;
    };

    std::span<const std::vector<int32_t>> Check(Side side);

    std::array<Boxes, 2> mSides;
    std::vector<std::vector<int32_t>> mFound;
};

}  // namespace Quillory
