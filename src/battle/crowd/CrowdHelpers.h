#pragma once

#include <cmath>

#include "assets/pools/AssetPool.h"
#include "ecs/framework/Group.h"
#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

class AIBoidsPath;
class MassAgent;
class WorldModule;

/// Helpers for the systems that move the crowd.
namespace Crowd {

/// Position far outside the map at which new monsters wait until their group appears.
inline constexpr Vector3 kWaitingPosition{AssetPool::OutScreenPosition.x, 0, 0};
/// Tolerance in metres for reaching a corner, and for noticing that the player has moved.
inline constexpr float StopDistanceError = 0.1f;

/// Returns whether a monster at this position is new, and waits until its group appears. `tolerance` is in metres.
inline bool IsWaitingOutsideMap(const Vector3& position, float tolerance = 0.001f) {
    return std::abs(position.x - kWaitingPosition.x) < tolerance;
}

WorldModule& World();
/// Returns whether bots are enabled.
bool IsAISwitchOn();
/// Returns the local player. Null if there is none, or if it has no transform.
GameEntity* FindPlayer();
/// Returns the player or bot nearest to `from`. Ignores monsters. Null if there is none within 9999 m.
const GameEntity* NearestRole(const Vector3& from);
/// Returns the direction in which the scene's main camera looks.
Vector3 CameraForward();
/// Moves `position` down to the ground, and returns the result. If there are several floors, uses the one closest to
/// the player's height.
Vector3 OnGroundNear(const Vector3& playerPos, Vector3 position);

MassAgent* AgentOf(const GameEntity& monster);
AIBoidsPath* PathOf(const GameEntity& monster);
/// Sends the agent to the path's current corner. The agent stops `metresBeforeCorner` metres before the corner or, at
/// the last corner, right next to the player.
void Steer(MassAgent& agent, const AIBoidsPath& path, float metresBeforeCorner);

}  // namespace Crowd

}  // namespace Quillory
