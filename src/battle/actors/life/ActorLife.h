#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// What happens to an actor on the server's word. Each step skips what he has no component for.
namespace ActorLife {

/// Handles an actor's first appearance, or his revival.
void HandleNormalState(GameEntity& entity);
/// Handles a death. The actor is marked as dead already; its action comes with the notice of the kill. `reviveTime` is
/// the battle's seconds until a revival, which the first death fills in.
void HandleDeadState(GameEntity& entity, float& reviveTime);
/// Takes an actor away: at once, or at the end of an action.
void HandleDestroyState(GameEntity& entity);

/// The action with which summoned roles end.
int32_t VisionDeadAction();

}  // namespace ActorLife

}  // namespace Quillory
