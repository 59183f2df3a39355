#pragma once

#include "actions/runner/InterruptComponent.h"

namespace Quillory {

// Ways to start and stop an entity's actions. Each does nothing for an entity that runs none.

/// Queues a start that leaves a running tree alone, or a stop. `isAction` is not used.
void addActionRequest(GameEntity& entity, bool isAction, bool isAdd, int32_t actionId);
void addActionRemoveCommand(GameEntity& entity, int32_t actionId);

/// These three stop at once: all trees of an action, the actions of a table by force, those of both tables by force.
void removeAction(GameEntity& entity, int32_t actionId, PbProtocol::EInterruptType interruptType);
void HandleInterruptData(GameEntity& entity, const InterruptComponent::Table& registered);
void ForceInterrupt(GameEntity& entity);

}  // namespace Quillory
