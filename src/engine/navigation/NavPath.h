#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// Ground is divided into areas: "Walkable", "Not Walkable", "Jump" (for links) and "DynamicArea1" to "DynamicArea4".
/// In a bit mask of areas, bit n represents area n.
constexpr int kNavAreaCount = 7;
constexpr int kWalkableArea = 0, kNotWalkableArea = 1, kJumpArea = 2;
constexpr uint32_t kAllAreas = ~0u;

/// The areas that a path may cross, and the cost per metre in each area. A cost below 1 counts as 1.
struct NavFilter {
    uint32_t areas = kAllAreas;
    std::array<float, kNavAreaCount> costs{1, 1, 1, 1, 1, 1, 1};
};

/// ID of a polygon or link. Only valid for a single mesh; 0 if invalid.
using NavPolygon = uint32_t;

/// A point on a mesh. Converts to false if no point was found.
struct NavLocation {
    Vector3 position;
    NavPolygon polygon = 0;

    explicit operator bool() const { return polygon != 0; }
};

enum class NavPathStatus {
    Complete,
    /// The goal is unreachable. The path ends as close to it as possible.
    Partial,
    Invalid,
};

struct NavPath {
    NavPathStatus status = NavPathStatus::Invalid;
    /// Includes the start and the end.
    std::vector<Vector3> corners;
    /// Indices of the corners where a link starts. The link ends at the next corner.
    std::vector<size_t> links;

    /// Returns whether a link leads from this corner to the next one.
    bool HasLinkAt(size_t corner) const { return std::ranges::binary_search(links, corner); }

    void Clear() {
        status = NavPathStatus::Invalid;
        corners.clear();
        links.clear();
    }
};

}  // namespace Quillory
