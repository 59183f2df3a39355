#pragma once

#include <map>
#include <span>

#include "ModelShape.h"
#include "engine/render/MeshData.h"

namespace Quillory {

/// Darkens surfaces where other shapes are close, such as the corners of a room. Stores the result in the alpha channel
/// of the vertex colours.
class AmbientOcclusion {
public:
    /// `reach` is how far in front of a vertex to look for other shapes, in metres. If `floor` is true, the plane y = 0
    /// also darkens vertices. The shapes must outlive this object.
    AmbientOcclusion(std::span<const ModelShape> shapes, float reach, bool floor);

    bool HasNeighbours(const ModelShape& shape) const { return !Neighbours(shape).empty(); }
    /// Darkens the vertices of one shape, which start at index `first`.
    void Apply(const ModelShape& shape, MeshData& mesh, size_t first) const;

private:
    struct Occluder {
        const ModelShape* shape;
        /// Bounds of the area in which the shape darkens nearby surfaces.
        Bounds bounds;
        Matrix4x4 fromModel;

        /// Returns the distance from the shape to a point. Negative if the point is inside.
        float DistanceTo(const Vector3& point) const;
    };
    using Cell = std::pair<int, int>;

    std::vector<Cell> CellsOf(const Bounds& bounds) const;
    std::vector<const Occluder*> Neighbours(const ModelShape& shape) const;

    float mReach;
    bool mFloor;
    float mCellSize = 0;
    std::vector<Occluder> mOccluders;
    /// The blockers in each cell of a horizontal grid.
    std::map<Cell, std::vector<const Occluder*>> mCells;
};

}  // namespace Quillory
