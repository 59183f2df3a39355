#pragma once

#include "actions/runner/InterruptComponent.h"

namespace Quillory {

// Functions that start and stop an entity's actions. They do nothing for entities without an `ActionV2Component`.

/// Queues a command to start or stop an action. Doesn't restart an action that is already running. `isAction` isn't
/// used.
void addActionRequest(GameEntity& entity, bool isAction, bool isAdd, int32_t actionId);
void addActionRemoveCommand(GameEntity& entity, int32_t actionId);

/// Immediately stops all running instances of the action.
void removeAction(GameEntity& entity, int32_t actionId, PbProtocol::EInterruptType interruptType);
/// Immediately stops all actions in `registered`, which is a table of an `InterruptComponent`.
void HandleInterruptData(GameEntity& entity, const InterruptComponent::Table& registered);
/// Immediately stops all actions that are registered in the entity's `InterruptComponent`.
void ForceInterrupt(GameEntity& entity);

}  // namespace Quillory
