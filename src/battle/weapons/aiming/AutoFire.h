#pragma once

namespace Quillory {

class GameEntity;

/// The local player's cross-hair colour and automatic trigger, by what lies under the cross-hair.
namespace AutoFire {

/// Handles an actor under the cross-hair, at `AnimingDistance`.
void OnActor(GameEntity& player, const GameEntity& actor);
/// Handles a cross-hair with nobody under it; an enemy near it keeps the weapon firing.
void OnNobody(GameEntity& player, bool enemyIsNear);
/// Pulls the trigger, if the weapon and the player's setting allow that and it is at rest.
void Pull(const GameEntity& player);
/// How far the player's weapon shoots, in metres.
float ShootRange(const GameEntity& player);

}  // namespace AutoFire

}  // namespace Quillory
