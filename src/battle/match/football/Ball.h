#pragma once

namespace Quillory {

class GameEntity;

/// Returns the battle's football, or null if there is none.
GameEntity* FindFootBall();
/// Returns whether the entity is a football that a player is holding. Such a ball only moves with its holder.
bool IsHeldBall(const GameEntity& entity);
/// Requests the free ball for a player who is already standing next to it, as if they had just touched it. Only for
/// players that this client controls.
void RequestBallForNearbyPlayer(const GameEntity& ball);

/// Locks or unlocks the local player's weapon skill and notifies the HUD. Does nothing for other actors.
void LockWeaponSkill(GameEntity& actor, bool locked);

}  // namespace Quillory
