#include "actions/runner/ActionV2Context.h"

#include "actions/config/ActionDataConfig.h"
#include "actions/config/EntryForLevel.h"
#include "battle/BattleWorld.h"
#include "battle/weapons/InitialWeaponComponent.h"

namespace Quillory {

void ActionV2Context::Init(const ActionCommandV2& command, const GameEntity& entity, const ActionDataConfig& config,
                           ActionBehaviourTree& tree) {
    actionID = command.actionRequestData.actionID;
    isAction = config.actionEditorData.isAction;
    needSimulate = config.actionEditorData.isNeedSimulate;
    InitActionConfigData(entity, config.actionConfigData);
    UpdateData(command.actionRequestData, command.isRepeat);
    curBehaviourTree = &tree;
}

void ActionV2Context::InitActionConfigData(const GameEntity& entity, const ActionConfigData& config) {
    skillDurationTime = 0;
    skillParam = {};
    const auto* weapon = entity.initialWeaponComponent();
    if (!weapon) return;
    if (const auto* duration = EntryForLevel(config.skillDurationTime, weapon->GetLevel()))
        skillDurationTime = *duration;
    if (const auto* text = EntryForLevel(config.skillParams, weapon->GetLevel())) skillParam = *text;
}

void ActionV2Context::UpdateData(const ActionRequestData& request, bool repeat) {
    isRepeat = repeat;
    DamageRatio = request.powerRatio;
    constexpr int32_t kNotChecked = -1;
    Score = kNotChecked;
    srcIndex = request.srcIndex;
    ownIndex = request.ownIndex;
    buffId = request.buffId;
    buffLayer = request.buffLayer;
    buffLevel = request.buffLevel;
    durationTime = request.durationTime;
    interruptType = {};

    const ActionData& data = request.actionData;
    actionDirection = request.dataMask & ActionMask::Direction ? data.direction : Vector3();
    actionPosition = request.dataMask & ActionMask::Position ? data.position : Vector3();
    if (request.dataMask & ActionMask::Targets) targetDatas = data.targetDatas;
    if (request.dataMask & ActionMask::Motion) {
        motionPath = data.motionPath;
        motionTime = data.motionTime;
    }
    // If the request has no path, `motionPath` may still contain the path of an earlier throw. The player hasn't aimed
    // this one.
    isManualParabola = (request.dataMask & ActionMask::Motion) && data.isManualParabola;
}

GameEntity* ActionV2Context::Source() const {
    return srcIndex != 0 ? FindEntity(srcIndex) : nullptr;
}

void ActionV2Context::Clear() {
    // Construct the context again, but keep the memory of its lists.
    auto targets = std::move(targetDatas);
    auto path = std::move(motionPath);
    std::destroy_at(this);
    std::construct_at(this);
    (targetDatas = std::move(targets)).Drop();
    (motionPath = std::move(path)).Drop();
}

}  // namespace Quillory
