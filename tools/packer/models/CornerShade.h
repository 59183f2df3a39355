#pragma once

#include <map>
#include <span>

#include "ModelShape.h"
#include "engine/render/MeshData.h"

namespace Quillory {

/// Darkens vertices that have other shapes close before them. The result is the alpha of their colour.
class CornerShade {
public:
    /// It looks `reach` metres ahead. With `floor`, the plane y = 0 darkens too. The shapes have to outlive it.
    CornerShade(std::span<const ModelShape> shapes, float reach, bool floor);

    bool HasNeighbours(const ModelShape& shape) const { return !Neighbours(shape).empty(); }
    /// The vertices from `first` on are those of the shape.
    void Apply(const ModelShape& shape, MeshData& mesh, size_t first) const;

private:
    struct Blocker {
        const ModelShape* shape;
        /// Widened by as far as it may darken.
        Bounds bounds;
        Matrix4x4 fromModel;

        /// Below zero inside.
        float DistanceTo(const Vector3& point) const;
    };
    using Cell = std::pair<int, int>;

    std::vector<Cell> CellsOf(const Bounds& bounds) const;
    std::vector<const Blocker*> Neighbours(const ModelShape& shape) const;

    float mReach;
    bool mFloor;
    float mCellSize = 0;
    std::vector<Blocker> mBlockers;
    /// Seen from above.
    std::map<Cell, std::vector<const Blocker*>> mCells;
};

}  // namespace Quillory
