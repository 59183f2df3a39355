#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

/// The triangles of a mesh, merged into flat convex polygons. Fewer and more compact polygons result in straighter
/// paths.
struct NavPolygons {
    static constexpr size_t kMaxCorners = 6;

    struct Polygon {
        /// Clockwise as seen from above.
        std::vector<uint32_t> corners;
        /// Index of the neighbouring polygon at each edge, or -1 if there is none. Edge i connects corner i with the
        /// next corner.
        std::vector<int> neighbours;
        std::vector<uint32_t> triangles;
        int area = 0;
    };

    /// `data` must have passed `NavMeshData::Check`.
    explicit NavPolygons(const NavMeshData& data);

    std::vector<Polygon> polygons;
    /// For each triangle of the mesh, the index of the polygon that contains it.
    std::vector<uint32_t> ofTriangle;

private:
    // The steps of the constructor, in order.

    /// Creates a polygon for each triangle.
    void AddTriangles(const NavMeshData& data);
    /// Merges polygons of the same area that have a common edge, starting with the longest edges. Leaves an empty
    /// polygon in place of each one that was merged into another.
    void MergeNeighbours(const NavMeshData& data);
    void RemoveEmptyPolygons();
    /// Fills the lists of neighbours.
    void FindNeighbours();
};

}  // namespace Quillory
