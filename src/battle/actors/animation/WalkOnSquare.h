#pragma once

#include <algorithm>
#include <cmath>

#include "engine/math/Vector.h"

namespace Quillory {

/// The way that he walks as he himself sees it (x to the right, y ahead), pushed out to the square of the eight walks.
inline Vector2 WalkOnSquare(const Vector3& moveDir, const Vector3& forward) {
    constexpr float middlemin = 0.707109f, middlemax = 0.707111f;
    const Vector2 move{moveDir.x, moveDir.z}, dir = Vector2{forward.x, forward.z}.Normalized();
    if (!(move.Length() > 0.04f) || dir.SquaredLength() == 0) return {};
    const Vector2 walk{Dot(move.Normalized(), Vector2{dir.y, -dir.x}), Dot(move.Normalized(), dir)};
    if (walk.y > middlemin && walk.y < middlemax) return {walk.x > 0 ? 1.0f : -1.0f, 1};
    return walk / std::max(std::abs(walk.x), std::abs(walk.y));
}

}  // namespace Quillory
