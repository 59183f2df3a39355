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

/// Whether a property counts in whole units, as health and the types 29 to 32 do; all others count in ten-thousandths.
constexpr bool NoScalePropertyType(int32_t type) {
    return type == 3 || (type >= 29 && type <= 32);
}

/// Stretches an effect over the HUD's root for such; does nothing while there is none.
void AddUIFX(SceneObject& effect, const Vector3& offset);

/// The local player, for a node on that actor: none outside the monster mode, and while either has no model.
GameEntity* PlayerFor(const GameEntity& actor);

/// The ground below a point, or up to two metres above it; the point itself without any.
Vector3 _checkGroundPos(const Vector3& position);
/// Where a push takes the monster: onto the mesh and the ground, and nowhere when the mesh is not near.
Vector3 GetPunchBackPos(const GameEntity& monster, const Vector3& direction, float distance);

/// Stops the entity's actions and its walking.
void OnDeadCleanActionAndAI(GameEntity& entity);
/// Plays the effect of the game config where a monster has died.
void PlayDeadEffect(GameEntity& entity);
/// Lets what the dead one leaves fly to the player.
void CreateMonsterDropItemItemDirect(GameEntity& dead, GameEntity* player, const Vector3& posOffset, float scale,
                                     float targetHeight, float midWayHeight, float midWayLerp, float flySpeed);

/// Removes the crowd, and lets none come while a boss lives.
void SetBossFightState(GameEntity& scene);
void ResotreBossFightState(GameEntity& scene);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
