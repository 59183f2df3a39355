#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;
class SceneObject;
struct Vector3;

/// Helpers for monster mode. The parameter `scene` is always the scene entity.
namespace PVE2GamePlayUtils {

/// Returns the time on the logic clock: milliseconds since the start of the round, without pauses. 0 before the start.
int64_t GetServerLogicTimeSinceStart(const GameEntity& scene);
int64_t GetServerLogicTimeSinceBossFightStart(const GameEntity& scene);

/// Returns whether values of this property type, such as health, are stored unscaled. All others are stored multiplied
/// by 10,000.
constexpr bool NoScalePropertyType(int32_t type) {
    return type == 3 || (type >= 29 && type <= 32);
}

/// Adds an effect to the HUD and stretches it to fill the HUD. Does nothing if the HUD has no root object for effects.
void AddUIFX(SceneObject& effect, const Vector3& offset);

/// Returns the local player. Meant for action nodes of the monster mode: `actor` is the actor that runs the node.
/// Returns null in other modes, or if the player or `actor` has no model.
GameEntity* PlayerFor(const GameEntity& actor);

/// Finds the ground below a point, starting two metres above it. Returns the point itself if there is no ground.
Vector3 _checkGroundPos(const Vector3& position);
/// Returns the monster's position after a push. If the navigation mesh is too far from that position, the monster stays
/// where it is.
Vector3 GetPunchBackPos(const GameEntity& monster, const Vector3& direction, float distance);

/// Stops the entity's actions and its movement.
void OnDeadCleanActionAndAI(GameEntity& entity);
/// Plays the death effect at the monster's position.
void PlayDeadEffect(GameEntity& entity);
/// Creates the item that a dead actor drops, if any. When the item is collected, it flies to the player along an arc
/// defined by the last four parameters.
void CreateMonsterDropItemItemDirect(GameEntity& dead, GameEntity* player, const Vector3& posOffset, float scale,
                                     float targetHeight, float midWayHeight, float midWayLerp, float flySpeed);

/// Starts a boss fight: removes all other monsters and pauses the waves until `ResotreBossFightState` is called.
void SetBossFightState(GameEntity& scene);
void ResotreBossFightState(GameEntity& scene);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
