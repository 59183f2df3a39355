#include "actions/runner/InterruptComponent.h"

#include "protocol/messages/Battle.h"

namespace Quillory {

bool InterruptComponent::IsRegistered(int32_t actionId, bool isAction) const {
    return std::ranges::count(isAction ? interruptActionDic : interruptSkillDic, actionId, &Registration::actionId) > 0;
}

void InterruptComponent::AddInterruptData(int32_t actionId, bool isAction, int32_t hitTypes) {
    if (IsRegistered(actionId, isAction)) return;
    (isAction ? interruptActionDic : interruptSkillDic).push_back({actionId, hitTypes});
}

void InterruptComponent::RemoveInterruptData(int32_t actionId, bool isAction) {
    std::erase_if(isAction ? interruptActionDic : interruptSkillDic,
                  [&](const Registration& entry) { return entry.actionId == actionId; });
}

void InterruptComponent::AddSyncInterruptData(const PbProtocol::ActorInterruptData& data) {
    serverSyncInterruptList.push_back({data.actionId, data.isAction});
}

REGISTER_ENTITY_COMPONENT(InterruptComponent)

}  // namespace Quillory
