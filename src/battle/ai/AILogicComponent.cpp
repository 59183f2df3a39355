#include "battle/ai/AILogicComponent.h"

#include "actions/tree/TreeOwner.h"
#include "battle/ai/BlackboardNames.h"

namespace Quillory {

void AILogicComponent::SetBtreeRoot(TreeOwner* owner) {
    treeOwner = owner;
    const Blackboard* blackboard = owner ? owner->GetBlackboard() : nullptr;
    player = blackboard ? blackboard->Get<GameEntity>(StringConstant::BBNAME_PLAYER) : nullptr;
}

AIJobHelperCheckEnemy& AILogicComponent::CreateAIJobHelper() {
    AIJobHelperCheckEnemy& helper = *m_kAIJobHelperPool.emplace_back(std::make_unique<AIJobHelperCheckEnemy>());
    helper.Create();
    return helper;
}

REGISTER_ENTITY_COMPONENT(AILogicComponent)

}  // namespace Quillory
