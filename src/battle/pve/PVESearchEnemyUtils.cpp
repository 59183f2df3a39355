/*
 * Filters candidates by distance and, for the camera search, by direction, then sorts the matches.
 * Both searches clear `found` first, so earlier results don't mix in. They share `IsTargetInBand`,
 * which also rejects null pointers before the sorter dereferences them.
 */
#include "battle/pve/PVESearchEnemyUtils.h"

#include <algorithm>

#include "battle/ActorHelpers.h"
#include "battle/actors/ragdoll/PVE2MonsterFallingComponent.h"

namespace Quillory {

namespace PVESearchEnemyUtils {

static bool IsTargetInBand(const GameEntity* candidate, const Vector3& from, float start, float end) {
    if (!candidate || !candidate->CanbeHurt()) return false;
    const float distance = Distance(PositionOf(*candidate), from);
    // For a band from 2 to 5, a target at 2 is rejected and one at 5 accepted, so adjoining bands
    // don't share targets.
    return distance > start && distance <= end;
}

bool GameEntityDistanceSorter::operator()(const GameEntity* a, const GameEntity* b) const {
    return Distance(PositionOf(*a), playerPos) < Distance(PositionOf(*b), playerPos);
}

GameEntity* FindEnemyInCameraForwardArea(const Vector3& forward, float halfAngle, float startDistance,
                                         float endDistance, const Vector3& playerPos,
                                         std::span<GameEntity* const> candidates, std::vector<GameEntity*>& found) {
    found.clear();
    for (GameEntity* candidate : candidates) {
        if (!IsTargetInBand(candidate, playerPos, startDistance, endDistance)) continue;
        const auto* falling = candidate->monsterFallingComponent();
        if (falling && !falling->CanAttack()) continue;
        const Vector3 offset = PositionOf(*candidate) - playerPos;
        // Height is dropped from both vectors here, whereas the distance check above includes it.
        // A `halfAngle` of 30 covers a 60-degree wedge.
        if (Angle(Vector3{offset.x, 0, offset.z}, Vector3{forward.x, 0, forward.z}) <= halfAngle)
            found.push_back(candidate);
    }
    std::ranges::sort(found, GameEntityDistanceSorter{playerPos});
    return found.empty() ? nullptr : found.front();
}

void FindEnemyInDistance(float startDistance, float endDistance, const Vector3& playerPos,
                         std::span<GameEntity* const> candidates, int32_t maxCount, std::vector<GameEntity*>& found) {
    found.clear();
    for (GameEntity* candidate : candidates) {
        // Checked before adding, so a `maxCount` of 0 or less finds nothing.
        if (std::ssize(found) >= maxCount) break;
        if (IsTargetInBand(candidate, playerPos, startDistance, endDistance)) found.push_back(candidate);
    }
    std::ranges::sort(found, GameEntityDistanceSorter{playerPos});
}

}  // namespace PVESearchEnemyUtils

}  // namespace Quillory
