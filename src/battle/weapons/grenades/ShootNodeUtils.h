#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
class GrenadeComponent;

/// The paths of throws, and the grenades that follow them. A path is places, each with its seconds in w.
namespace PVE2GamePlayUtils {

/// Makes an arc from source to target in so many pieces, whose apex lies `h` above the source; gravity is below 0.
/// False, with a warning and an empty path, when there is no such arc.
bool ShootNodeUtils_ComputeProjectilePath(const Vector3& source, const Vector3& target, float h, float gravity,
                                          int32_t resolution, float& time, std::vector<Vector4>& motionPath);

/// How a thing is thrown and bounces: metres, seconds, degrees above the aim. Gravity pulls down.
struct ThrowParams {
    float velocityStart = 0, upAngleOffset = 0, radius = 0, gravity = 0, bounciness = 0;
};
/// Works out a throw. A bot throws from his middle along these Euler angles, a player from his throw node along the
/// camera; both from the shoot point unless that is zero. The path is empty in a scene without a `Parabola`.
void ShootNodeUtils_CalculateParabola(const GameEntity& entity, const Vector3& shootPoint, const Vector3& facing,
                                      const ThrowParams& params, float& time, std::vector<Vector4>& motionPath);

/// Gives the grenade its model, at the thrower's muzzle.
void ShootNodeUtils_AddGrenadeTransformComponent(const GameEntity& thrower, GameEntity& grenade,
                                                 const std::string& modelPath);
GrenadeComponent& ShootNodeUtils_AddGrenadeComponent(GameEntity& thrower, GameEntity& grenade,
                                                     const PbProtocol::BulletInfosData& info,
                                                     std::span<const int32_t> boomActionIds, int32_t buffLevel);
void ShootNodeUtils_AddGrenadeParabolaComponent(GameEntity& grenade, std::span<const Vector4> motionPath,
                                                float phaseRatio, float motionTime);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
