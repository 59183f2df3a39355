#include "actions/nodes/base/ConditionNode.h"

#include "engine/base/Debug.h"

namespace Quillory {

const FieldList& ActionDefaultConditionV2::Fields() {
    using Owner = ActionDefaultConditionV2;
    static const FieldList list(
        std::vector<StoredField>{QUILLORY_EACH(QUILLORY_FIELD, invert, actionType, nodeTarget, mAttribute)});
    return list;
}

void ActionDefaultConditionV2::OnEnter() {
    entity = GetBlackboard().Get<GameEntity>(ActionStringConstant::BBNAME_ENTITY);
    if (!entity) Debug::LogError("ActionConditionNode Not Find Entity from bbValue");
    actionContext = GetBlackboard().Get<ActionV2Context>(ActionStringConstant::BBNAME_ACTIONCONTEXT);
}

}  // namespace Quillory
