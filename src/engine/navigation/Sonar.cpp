/*
 * Turns neighbours into arcs of blocked angles around the agent, then picks the free angle nearest
 * to the desired direction. Angles are horizontal, with 0 straight ahead. `Restart` sets the axes
 * against which arcs are measured and drops the old arcs, so it must come before the neighbours.
 */
#include "engine/navigation/Sonar.h"

#include <numbers>

namespace Quillory {

namespace {

constexpr float kHalfTurn = std::numbers::pi_v<float>;

/// From minus to plus a half turn, for what is at most one turn beyond.
float Wrapped(float angle) {
    return angle > kHalfTurn ? angle - 2 * kHalfTurn : angle <= -kHalfTurn ? angle + 2 * kHalfTurn : angle;
}

}  // namespace

Sonar::Sonar(const Vector3& position, const Vector3& wish, float radius, float range) {
    Restart(position, wish, radius, range);
}

void Sonar::Restart(const Vector3& position, const Vector3& wish, float radius, float range) {
    mPosition = position;
    mAhead = Vector3{wish.x, 0, wish.z}.Normalized();
    mRight = {mAhead.z, 0, -mAhead.x};
    mRadius = radius;
    mRange = range;
    mBlocked.clear();
}

void Sonar::AddNeighbour(const Vector3& position, float radius) {
    const Vector3 way = position - mPosition;
    const float distance = way.Length(), both = mRadius + radius;
    // Blocks up to the tangents: two radii of 0.5 at distance 2 give asin(0.5), 30 degrees to each
    // side. If the agents touch or overlap, a quarter turn to each side is blocked instead.
    if (distance - radius <= mRange) BlockCone(way, distance > both ? std::asin(both / distance) : kHalfTurn / 2);
}

void Sonar::BlockCone(const Vector3& direction, float halfAngle) {
    const float right = Dot(direction, mRight), ahead = Dot(direction, mAhead);
    // The negated test also rejects NaN.
    if (!(right * right + ahead * ahead > 1e-12f && halfAngle > 0)) return;
    if (mBlocked.empty()) mBlocked.reserve(64);
    mBlocked.push_back({std::atan2(right, ahead), std::min(halfAngle, 2 * kHalfTurn)});
}

bool Sonar::Free(float angle) const {
    // The edge of an arc is free.
    constexpr float kEdge = 1e-5f;
    return std::ranges::none_of(
        mBlocked, [&](const Arc& arc) { return std::abs(Wrapped(angle - arc.middle)) < arc.half - kEdge; });
}

std::optional<Vector3> Sonar::FreeDirection() const {
    if (!(mAhead.SquaredLength() > 0)) return std::nullopt;
    if (Free(0)) return mAhead;
    std::optional<float> best;
    // The nearest free angle is on the edge of some arc, so only edges are tried. An arc with
    // middle 0.2 and half 0.5 offers 0.7 and -0.3; if both are free, -0.3 wins.
    for (const Arc& arc : mBlocked) {
        for (const float angle : {Wrapped(arc.middle + arc.half), Wrapped(arc.middle - arc.half)}) {
            const bool better = !best || std::pair(std::abs(angle), -angle) < std::pair(std::abs(*best), -*best);
            if (better && Free(angle)) best = angle;
        }
    }
    if (!best) return std::nullopt;
    return mAhead * std::cos(*best) + mRight * std::sin(*best);
}

}  // namespace Quillory
