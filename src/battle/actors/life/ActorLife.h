#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// Handles the status changes that the server reports for an actor. Components that the actor lacks are skipped.
namespace ActorLife {

/// Revives a dead actor, or starts the spawn action of a new one. Players and bots have no spawn action when they first
/// appear, only when they are revived.
void HandleNormalState(GameEntity& entity);
/// Handles a death. The actor already has `State::Dead`; its death action starts when the kill is reported.
/// `reviveTime` is the caller's cache for the respawn delay of this battle, in seconds. If it is 0, this function sets
/// it.
void HandleDeadState(GameEntity& entity, float& reviveTime);
/// Removes an actor. If there is an action for this, such as `templateId3` in the actor's table row, the actor is
/// removed at the end of that action.
void HandleDestroyState(GameEntity& entity);

/// Returns the ID of the action that makes a summoned copy of a player disappear.
int32_t VisionDeadAction();

}  // namespace ActorLife

}  // namespace Quillory
