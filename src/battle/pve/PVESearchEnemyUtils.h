#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// Finds targets for skills. Only accepts candidates that can be hurt, and whose distance is greater than
/// `startDistance` and at most `endDistance`. `found` receives the targets, nearest first.
namespace PVESearchEnemyUtils {

struct GameEntityDistanceSorter {
    Vector3 playerPos;

    bool operator()(const GameEntity* a, const GameEntity* b) const;
};

/// Finds targets within `halfAngle` degrees to either side of `forward`, ignoring height. Leaves out monsters that
/// can't be attacked because they are falling. Returns the nearest target, or null.
GameEntity* FindEnemyInCameraForwardArea(const Vector3& forward, float halfAngle, float startDistance,
                                         float endDistance, const Vector3& playerPos,
                                         std::span<GameEntity* const> candidates, std::vector<GameEntity*>& found);
/// Finds the first `maxCount` suitable candidates, which aren't necessarily the nearest ones.
void FindEnemyInDistance(float startDistance, float endDistance, const Vector3& playerPos,
                         std::span<GameEntity* const> candidates, int32_t maxCount, std::vector<GameEntity*>& found);

}  // namespace PVESearchEnemyUtils

}  // namespace Quillory
