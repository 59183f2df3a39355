#pragma once

#include "engine/navigation/NavMeshData.h"

namespace Quillory {

/// The triangles of a mesh, joined into flat convex polygons: a search over fewer, rounder pieces finds straighter
/// ways.
struct NavPolygons {
    static constexpr size_t kMostCorners = 6;

    struct Polygon {
        /// Clockwise seen from above.
        std::vector<uint32_t> corners;
        /// Behind the edge from each corner to the next; -1 for a wall.
        std::vector<int> neighbours;
        std::vector<uint32_t> triangles;
        int area = 0;
    };

    /// Of data that has passed its check.
    explicit NavPolygons(const NavMeshData& data);

    std::vector<Polygon> polygons;
    std::vector<uint32_t> ofTriangle;
};

}  // namespace Quillory
