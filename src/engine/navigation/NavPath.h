#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

/// "Walkable", "Not Walkable", "Jump" (the links) and "DynamicArea1" to "DynamicArea4". Bit n of a mask is area n.
constexpr int kNavAreaCount = 7;
constexpr int kWalkableArea = 0, kNotWalkableArea = 1, kJumpArea = 2;
constexpr uint32_t kAllAreas = ~0u;

/// Where a search may go, and what a metre costs there: at least 1.
struct NavFilter {
    uint32_t areas = kAllAreas;
    std::array<float, kNavAreaCount> costs{1, 1, 1, 1, 1, 1, 1};
};

/// Names a polygon or a link of one mesh; 0 is none.
using NavPolygon = uint32_t;

/// A point on a mesh; false when none was found.
struct NavLocation {
    Vector3 position;
    NavPolygon polygon = 0;

    explicit operator bool() const { return polygon != 0; }
};

enum class NavPathStatus {
    Complete,
    /// It ends as near to the goal as the mesh leads.
    Partial,
    Invalid,
};

struct NavPath {
    NavPathStatus status = NavPathStatus::Invalid;
    /// From the start to the end.
    std::vector<Vector3> corners;
    /// The numbers of the corners at which a link begins; it ends at the next one.
    std::vector<size_t> links;

    void Clear() {
        status = NavPathStatus::Invalid;
        corners.clear();
        links.clear();
    }
};

}  // namespace Quillory
