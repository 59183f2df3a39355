#pragma once

#include "engine/math/Vector.h"

namespace Quillory {

/// A sphere. Currently unused.
struct CircleArea {
    float radius = 0;
    Vector3 centerPos;

    bool Contain(const Vector3& pos) const { return Distance(pos, centerPos) <= radius; }
};

}  // namespace Quillory
