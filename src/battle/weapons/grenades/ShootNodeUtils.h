#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
class GrenadeComponent;

/// Calculates the paths of throws and creates grenades. A path is a list of positions. The w component of each position
/// is its time in seconds.
namespace PVE2GamePlayUtils {

/// Calculates an arc from `source` to `target` with `resolution` segments. Its highest point is `h` above the source.
/// `gravity` is negative. If there is no such arc, logs a warning, clears the path and returns false.
bool ShootNodeUtils_ComputeProjectilePath(const Vector3& source, const Vector3& target, float h, float gravity,
                                          int32_t resolution, float& time, std::vector<Vector4>& motionPath);

/// Parameters of a throw, in metres, seconds and degrees. `upAngleOffset` is added to the aim. Positive `gravity` pulls
/// down.
struct ThrowParams {
    float velocityStart = 0, upAngleOffset = 0, radius = 0, gravity = 0, bounciness = 0;
};
/// Calculates the path of a throw. Bots throw from their middle in the direction `facing`. Players throw from their
/// throw node in the camera's direction. If `shootPoint` isn't zero, the path starts there instead. The path is empty
/// if the scene has no `Parabola`.
void ShootNodeUtils_CalculateParabola(const GameEntity& entity, const Vector3& shootPoint, const Vector3& facing,
                                      const ThrowParams& params, float& time, std::vector<Vector4>& motionPath);

/// Adds a `TransformComponent` with the grenade's model, and puts it at the thrower's muzzle.
void ShootNodeUtils_AddGrenadeTransformComponent(const GameEntity& thrower, GameEntity& grenade,
                                                 const std::string& modelPath);
GrenadeComponent& ShootNodeUtils_AddGrenadeComponent(GameEntity& thrower, GameEntity& grenade,
                                                     const PbProtocol::BulletInfosData& info,
                                                     std::span<const int32_t> boomActionIds, int32_t buffLevel);
void ShootNodeUtils_AddGrenadeParabolaComponent(GameEntity& grenade, std::span<const Vector4> motionPath,
                                                float phaseRatio, float motionTime);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
