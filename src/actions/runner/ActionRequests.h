#pragma once

#include "actions/runner/InterruptComponent.h"

namespace Quillory {

// Each does nothing for an entity that runs no actions.

/// Queues a start that leaves a running tree alone, or a stop. `isAction` is not used.
void addActionRequest(GameEntity& entity, bool isAction, bool isAdd, int32_t actionId);
void addActionRemoveCommand(GameEntity& entity, int32_t actionId);

/// These stop at once: all trees of an action, the actions of a table by force, those of both tables by force.
void removeAction(GameEntity& entity, int32_t actionId, PbProtocol::EInterruptType interruptType);
void HandleInterruptData(GameEntity& entity, const InterruptComponent::Table& registered);
void ForceInterrupt(GameEntity& entity);

}  // namespace Quillory
