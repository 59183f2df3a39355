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
    /// -1 if the path turns left at this corner, 1 if it turns right, otherwise 0.
    float vertexSide = 0;
};

namespace PathUtils {

/// Finds the shortest path through a corridor of polygons ("string pulling"). The path has at most `maxCount` corners,
/// and not more corners than the corridor has polygons. Empty if the corridor is invalid.
std::optional<std::vector<StraightPathCorner>> FindStraightPath(const NavMesh& mesh, const Vector3& startPos,
                                                                const Vector3& endPos,
                                                                std::span<const NavPolygon> polygons, size_t maxCount);

}  // namespace PathUtils

}  // namespace Quillory
