#include "engine/navigation/FreeDirectionFinder.h"

#include <numbers>

namespace Quillory {

namespace {

constexpr float kHalfTurn = std::numbers::pi_v<float>;

/// Wraps an angle into the range from -pi to pi. Only works for angles between -3 pi and 3 pi.
float Wrapped(float angle) {
    if (angle > kHalfTurn) return angle - 2 * kHalfTurn;
    if (angle <= -kHalfTurn) return angle + 2 * kHalfTurn;
    return angle;
}

}  // namespace

FreeDirectionFinder::FreeDirectionFinder(const Vector3& position, const Vector3& desiredDirection, float radius,
                                         float range) {
    Restart(position, desiredDirection, radius, range);
}

void FreeDirectionFinder::Restart(const Vector3& position, const Vector3& desiredDirection, float radius, float range) {
    mPosition = position;
    mAhead = Vector3{desiredDirection.x, 0, desiredDirection.z}.Normalized();
    mRight = {mAhead.z, 0, -mAhead.x};
    mRadius = radius;
    mRange = range;
    mBlocked.clear();
}

void FreeDirectionFinder::AddNeighbour(const Vector3& position, float radius) {
    const Vector3 offset = position - mPosition;
    // Most neighbours are out of range. Check this first, because it needs no square root.
    if (!(offset.SquaredLength() <= (mRange + radius) * (mRange + radius))) return;

    // The agent would touch the neighbour in all directions that differ from `offset` by less than this angle.
    const float distance = offset.Length(), radii = mRadius + radius;
    float halfAngle = std::asin(std::min(radii / distance, 1.0f));
    // If the agents only just touch, this angle is almost 90 degrees. Block a little less, so that they can slide past
    // each other: otherwise, a dense crowd would get stuck. If they clearly overlap, the agent may only move away from
    // the neighbour.
    constexpr float kSlidingAngle = kHalfTurn * 80 / 180, kOverlap = 0.85f;
    if (distance > kOverlap * radii) halfAngle = std::min(halfAngle, kSlidingAngle);
    else halfAngle = kHalfTurn / 2;
    BlockCone(offset, halfAngle);
}

void FreeDirectionFinder::BlockCone(const Vector3& direction, float halfAngle) {
    const float right = Dot(direction, mRight), ahead = Dot(direction, mAhead);
    if (!(right * right + ahead * ahead > 1e-12f && halfAngle > 0)) return;
    if (mBlocked.empty()) mBlocked.reserve(64);
    mBlocked.push_back({std::atan2(right, ahead), std::min(halfAngle, 2 * kHalfTurn)});
}

std::optional<float> FreeDirectionFinder::FreeTurn(float side) const {
    // A direction exactly on the edge of an arc counts as free. This tolerance compensates for rounding errors.
    constexpr float kEdge = 1e-5f;
    // Start with the desired direction, and turn further to `side` as long as an arc blocks the way.
    float turn = 0;
    while (turn <= kHalfTurn) {
        // Find the farthest edge of all arcs that block this direction.
        float farthestEdge = turn;
        for (const Arc& arc : mBlocked) {
            // `arc.middle` is also measured from the desired direction, but always to the right.
            const float toMiddle = Wrapped(side * arc.middle - turn);
            const bool isBlocked = std::abs(toMiddle) < arc.half - kEdge;
            if (isBlocked) farthestEdge = std::max(farthestEdge, turn + toMiddle + arc.half);
        }
        const bool isFree = farthestEdge == turn;
        if (isFree) return turn;
        turn = farthestEdge;
    }
    return std::nullopt;
}

std::optional<Vector3> FreeDirectionFinder::FreeDirection() const {
    if (!(mAhead.SquaredLength() > 0)) return std::nullopt;
    const auto right = FreeTurn(1);
    if (right == 0) return mAhead;
    const auto left = FreeTurn(-1);
    if (!right && !left) return std::nullopt;
    const float angle = right && (!left || *right <= *left) ? *right : -*left;
    return mAhead * std::cos(angle) + mRight * std::sin(angle);
}

}  // namespace Quillory
