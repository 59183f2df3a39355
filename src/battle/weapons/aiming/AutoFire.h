#pragma once

namespace Quillory {

class GameEntity;

/// Sets the colour of the local player's crosshair and controls auto-fire, depending on what is under the crosshair.
namespace AutoFire {

/// Call when an actor is under the crosshair. `BattleValues().AnimingDistance` must be the distance to the actor.
void OnActor(GameEntity& player, const GameEntity& actor);
/// Call when no actor is under the crosshair. `enemyIsNear`: an enemy is close enough to the crosshair to trigger
/// auto-fire.
void OnNoTarget(GameEntity& player, bool enemyIsNear);
/// Pulls the trigger if the weapon and the player's settings allow auto-fire, and the weapon isn't being reloaded.
void PullTrigger(const GameEntity& player);
/// Returns the firing range of the player's weapon in metres.
float ShootRange(const GameEntity& player);

}  // namespace AutoFire

}  // namespace Quillory
