#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// Handles the status changes that the server reports for an actor. Components that the actor lacks are skipped.
namespace ActorLife {

/// Handles an actor's first appearance or its revival.
void HandleNormalState(GameEntity& entity);
/// Handles a death. The actor already has `State::Dead`; its death action starts when the kill is reported.
/// `reviveTime` caches the battle's respawn delay in seconds: if it is 0, the delay is looked up and stored in it.
void HandleDeadState(GameEntity& entity, float& reviveTime);
/// Removes an actor, either immediately or at the end of its last action.
void HandleDestroyState(GameEntity& entity);

/// Returns the ID of the action that makes a summoned copy of a player disappear.
int32_t VisionDeadAction();

}  // namespace ActorLife

}  // namespace Quillory
