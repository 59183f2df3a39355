#include "actions/runner/ActionRequests.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

/// Stops registered actions that were interrupted by a hit or by the server since the last step.
class InterruptSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    InterruptSystem() : CommonSystem(Matcher::AllOf<InterruptComponent, ActionV2Component>()) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            const Ref<InterruptComponent> interrupts = entity.interruptComponent();
            if (interrupts->isDirty) HandleRaised(entity, interrupts);
            if (interrupts) HandleServerInterrupts(entity, interrupts);
        }
    }

private:
    /// Stops the actions that were interrupted by hits since the last step or, after a reconnect, all registered ones.
    void HandleRaised(GameEntity& entity, const Ref<InterruptComponent>& interrupts) {
        if (interrupts->forceInterrupt) {
            ForceInterrupt(entity);
        } else {
            StopInterruptedActions(entity, interrupts, interrupts->GetInterruptActionDic());
            if (interrupts) StopInterruptedActions(entity, interrupts, interrupts->GetInterruptSkillDic());
        }
        // One of the stopped actions may have destroyed the entity.
        if (!interrupts) return;
        interrupts->ResetHitStatus();
        interrupts->forceInterrupt = interrupts->isDirty = false;
    }

    void StopInterruptedActions(GameEntity& entity, const Ref<InterruptComponent>& interrupts,
                                const InterruptComponent::Table& table) {
        // Collect the actions first, because stopping one removes it from the table.
        physicRemoveActionBuffer.clear();
        for (const auto& [actionId, hitTypes] : table) {
            if (interrupts->HaveHitStatus(hitTypes)) physicRemoveActionBuffer.push_back(actionId);
        }
        for (const int32_t actionId : physicRemoveActionBuffer) {
            if (interrupts) removeAction(entity, actionId, PbProtocol::EInterruptType_Physic);
        }
    }

    /// Stops the actions that the server has interrupted. Ignores actions that aren't registered.
    static void HandleServerInterrupts(GameEntity& entity, const Ref<InterruptComponent>& interrupts) {
        for (size_t i = 0; interrupts && i < interrupts->GetSyncInterruptDataList().size(); ++i) {
            const auto [actionId, isAction] = interrupts->GetSyncInterruptDataList()[i];
            if (!interrupts->IsRegistered(actionId, isAction)) continue;
            removeAction(entity, actionId, PbProtocol::EInterruptType_Force);
        }
        if (interrupts) interrupts->GetSyncInterruptDataList().clear();
    }

    std::vector<int32_t> physicRemoveActionBuffer;
};

REGISTER_SYSTEM(InterruptSystem)

}  // namespace Quillory
