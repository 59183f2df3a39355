#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/navigation/NavPath.h"

namespace Quillory {

class NavMesh;

enum class StraightPathFlags { None = 0, Start = 1, End = 2, OffMeshConnection = 4 };

struct StraightPathCorner {
    NavLocation location;
    StraightPathFlags flags = StraightPathFlags::None;
    /// The side of the corner: -1 where the way bends around something on its left, 1 on its right.
    float vertexSide = 0;
};

namespace PathUtils {

/// Pulls a string through a corridor of polygons. There are never more corners than `maxCount`, and it stops when they
/// are as many as the polygons. None for a broken corridor.
std::optional<std::vector<StraightPathCorner>> FindStraightPath(const NavMesh& mesh, const Vector3& startPos,
                                                                const Vector3& endPos,
                                                                std::span<const NavPolygon> polygons, size_t maxCount);

}  // namespace PathUtils

}  // namespace Quillory
