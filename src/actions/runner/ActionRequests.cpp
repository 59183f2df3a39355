#include "actions/runner/ActionRequests.h"

#include "actions/runner/ActionV2Component.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void addActionRequest(GameEntity& entity, bool, bool isAdd, int32_t actionId) {
    auto* actions = entity.actionV2Component();
    if (actions) (isAdd ? actions->Add(actionId) : actions->Remove(actionId)).isInterrupt = false;
}

void addActionRemoveCommand(GameEntity& entity, int32_t actionId) {
    if (auto* actions = entity.actionV2Component()) actions->Remove(actionId);
}

void removeAction(GameEntity& entity, int32_t actionId, PbProtocol::EInterruptType interruptType) {
    if (auto* actions = entity.actionV2Component()) actions->RemoveAction(actionId, interruptType);
}

void HandleInterruptData(GameEntity& entity, const InterruptComponent::Table& registered) {
    const EntityRef actor = &entity;
    // Copy the table, because stopping an action removes it from the original table.
    for (const auto& entry : InterruptComponent::Table(registered)) {
        if (actor) removeAction(*actor, entry.actionId, PbProtocol::EInterruptType_Force);
    }
}

void ForceInterrupt(GameEntity& entity) {
    const Ref<InterruptComponent> interrupts = entity.interruptComponent();
    if (interrupts) HandleInterruptData(entity, interrupts->GetInterruptActionDic());
    if (interrupts) HandleInterruptData(entity, interrupts->GetInterruptSkillDic());
}

}  // namespace Quillory
