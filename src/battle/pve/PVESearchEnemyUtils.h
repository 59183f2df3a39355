#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"

namespace Quillory {

class GameEntity;

/// How skills pick their targets. Both take who can be hurt and is farther than the start, and at most as far as the
/// end; `found` gets them, the nearest first.
namespace PVESearchEnemyUtils {

struct GameEntityDistanceSorter {
    Vector3 playerPos;

    bool operator()(const GameEntity* a, const GameEntity* b) const;
};

/// Finds targets within so many degrees to each side, seen from above, and not in a fall. Gives the nearest, or none.
GameEntity* FindEnemyInCameraForwardArea(const Vector3& forward, float halfAngle, float startDistance,
                                         float endDistance, const Vector3& playerPos,
                                         std::span<GameEntity* const> candidates, std::vector<GameEntity*>& found);
/// Finds the first so many of the candidates, which need not be the nearest.
void FindEnemyInDistance(float startDistance, float endDistance, const Vector3& playerPos,
                         std::span<GameEntity* const> candidates, int32_t maxCount, std::vector<GameEntity*>& found);

}  // namespace PVESearchEnemyUtils

}  // namespace Quillory
