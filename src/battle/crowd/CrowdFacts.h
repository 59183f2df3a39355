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

/// What the systems of the crowd share.
namespace Crowd {

/// Where a monster waits until its group shows it.
inline constexpr Vector3 kParked{AssetPool::OutScreenPosition.x, 0, 0};
/// Metres within which a corner counts as reached, and from which the player counts as moved.
inline constexpr float StopDistanceError = 0.1f;

inline bool IsParked(const Vector3& position, float within = 0.001f) {
    return std::abs(position.x - kParked.x) < within;
}

WorldModule& World();
/// Whether the main switch of the bots is on.
bool IsAISwitchOn();
/// The local player, if he has a place.
GameEntity* PlacedPlayer();
/// The nearest of the roles that are no monsters; none when all are 9999 m away.
const GameEntity* NearestRole(const Vector3& from);
/// The forward of the scene's main camera.
Vector3 CameraForward();
/// The position at the height of that ground below it which is nearest to the player's.
Vector3 OnGroundNear(const Vector3& playerPos, Vector3 position);

MassAgent* AgentOf(const GameEntity& monster);
AIBoidsPath* PathOf(const GameEntity& monster);
/// Sends the agent to the path's current corner, or after the last up to the player.
void Steer(MassAgent& agent, const AIBoidsPath& path, float stopAtCorner);

}  // namespace Crowd

}  // namespace Quillory
