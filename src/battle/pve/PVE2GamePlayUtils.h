#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;
class SceneObject;
struct Vector3;

/// What the systems of the monster mode share. `scene` is the scene entity.
namespace PVE2GamePlayUtils {

/// The logic clock in milliseconds; 0 before the round has started.
int64_t GetServerLogicTimeSinceStart(const GameEntity& scene);
int64_t GetServerLogicTimeSinceBossFightStart(const GameEntity& scene);

/// Health and the types 29 to 32 count in whole units, all other properties in ten-thousandths.
constexpr bool NoScalePropertyType(int32_t type) {
    return type == 3 || (type >= 29 && type <= 32);
}

/// Stretches an effect over the HUD's root for such; nothing while there is none.
void AddUIFX(SceneObject& effect, const Vector3& offset);

/// The local player, for a node on that actor: none outside the monster mode, and while either has no model.
GameEntity* PlayerFor(const GameEntity& actor);

/// The ground below a point, or up to two metres above it; the point itself without any.
Vector3 _checkGroundPos(const Vector3& position);
/// Where a push takes the monster: onto the mesh and the ground, and nowhere when the mesh is not near.
Vector3 GetPunchBackPos(const GameEntity& monster, const Vector3& direction, float distance);

/// Stops its actions and its walking.
void OnDeadCleanActionAndAI(GameEntity& entity);
/// The effect of the game config, where a monster has died.
void PlayDeadEffect(GameEntity& entity);
/// What the dead one leaves flies to the player.
void CreateMonsterDropItemItemDirect(GameEntity& dead, GameEntity* player, const Vector3& posOffset, float scale,
                                     float targetHeight, float midWayHeight, float midWayLerp, float flySpeed);

/// The crowd goes and none comes while a boss lives.
void SetBossFightState(GameEntity& scene);
void ResotreBossFightState(GameEntity& scene);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
