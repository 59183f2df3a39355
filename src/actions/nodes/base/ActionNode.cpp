#include "actions/nodes/base/ActionNode.h"

#include "actions/nodes/base/ActionExportData.h"
#include "engine/math/Numbers.h"

namespace Quillory {

const FieldList& ActionDefaultActionV2::Fields() {
    using Owner = ActionDefaultActionV2;
    static const FieldList list(std::vector<StoredField>{QUILLORY_EACH(
        QUILLORY_FIELD, actionType, nodeTarget, isLocalPlayer, mDurationTime, useSkillDurationTime, mAttribute)});
    return list;
}

bool ActionDefaultActionV2::InitBlackBoardData() {
    const BlackboardVariables& blackboard = GetBlackboard();
    entity = blackboard.Get<GameEntity>(ActionStringConstant::BBNAME_ENTITY);
    entityCamp = blackboard.Get<int>(ActionStringConstant::BBNAME_ENTITY_CAMP);
    actionContext = blackboard.Get<ActionV2Context>(ActionStringConstant::BBNAME_ACTIONCONTEXT);
    durationTime = useSkillDurationTime && actionContext ? actionContext->skillDurationTime : mDurationTime;

    // `isLocalPlayer` is a setting of the node. Despite its name, such a node also runs for bots that this client
    // controls.
    const bool onlyRunsIfControlledHere = isLocalPlayer;
    const bool runsForActor = entity && (!onlyRunsIfControlledHere || IsControlledHere(*entity));
    if (!runsForActor) Skip();
    return runsForActor;
}

bool ActionDefaultActionV2::CheckDurationTime() {
    const bool hasLimit = durationTime != 0;
    const bool hasEnded = hasLimit && RoundToInt(ElapsedTime() * 1000) > durationTime;
    if (hasEnded) Succeed();
    return !hasEnded;
}

void ActionDefaultActionV2::OnExecute() {
    if (InitBlackBoardData()) OnStart(*entity);
}

void ActionDefaultActionV2::OnUpdate() {
    if (CheckDurationTime() && entity) OnTick(*entity);
}

void ActionDefaultActionV2::OnStop() {
    if (entity) OnEnd(*entity);
}

bool ActionDefaultActionV2::FillActionExportData(ActionExportData& data) const {
    if (!ActionNodeBase::FillActionExportData(data)) return false;
    data.durationTime = mDurationTime;
    data.useSkillDurationTime = useSkillDurationTime;
    return true;
}

}  // namespace Quillory
