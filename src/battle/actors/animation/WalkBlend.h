#pragma once

#include <algorithm>
#include <cmath>

#include "engine/math/Vector.h"

namespace Quillory {

/// Converts a movement direction to blend parameters for the walk animation: x is to the actor's right, y is forward.
/// The eight walk animations are arranged on a square, so the larger parameter is always 1 or -1. Returns zero if the
/// actor hardly moves.
inline Vector2 WalkBlend(const Vector3& moveDir, const Vector3& forward) {
    constexpr float middlemin = 0.707109f, middlemax = 0.707111f;
    const Vector2 move{moveDir.x, moveDir.z}, dir = Vector2{forward.x, forward.z}.Normalized();
    if (!(move.Length() > 0.04f) || dir.SquaredLength() == 0) return {};
    const Vector2 walk{Dot(move.Normalized(), Vector2{dir.y, -dir.x}), Dot(move.Normalized(), dir)};
    if (walk.y > middlemin && walk.y < middlemax) return {walk.x > 0 ? 1.0f : -1.0f, 1};
    return walk / std::max(std::abs(walk.x), std::abs(walk.y));
}

}  // namespace Quillory
