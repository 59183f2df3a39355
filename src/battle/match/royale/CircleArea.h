#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// All that lies within a distance of a point, in any direction. Nothing in the game uses it.
struct CircleArea {
    float radius = 0;
    Vector3 centerPos;

    bool Contain(const Vector3& pos) const { return Distance(pos, centerPos) <= radius; }
};

}  // namespace Quillory
