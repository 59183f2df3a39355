#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// What happens to an actor on the server's word. Each step skips what he has no component for.
namespace ActorLife {

/// His first appearance, or his revival.
void HandleNormalState(GameEntity& entity);
/// He is marked as dead already; the action of his death comes with the notice of the kill. `reviveTime` is the
/// battle's seconds until a revival, which the first death fills in.
void HandleDeadState(GameEntity& entity, float& reviveTime);
/// He goes: at once, or at the end of an action.
void HandleDestroyState(GameEntity& entity);

/// The action with which summoned roles end.
int32_t VisionDeadAction();

}  // namespace ActorLife

}  // namespace Quillory
