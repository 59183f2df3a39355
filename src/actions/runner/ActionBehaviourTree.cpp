#include "actions/runner/ActionBehaviourTree.h"

#include "actions/config/ActionDataConfig.h"
#include "actions/runner/ActionV2CachePool.h"
#include "actions/tree/TreeOwner.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/world/GameEntity.h"
#include "engine/time/Time.h"

namespace Quillory {

// Prepares a pooled tree for an action of the entity, and stores on its blackboard what the nodes need.
void ActionBehaviourTree::Init(SceneObject& object, const ActionCommandV2& command, GameEntity& entity,
                               const ActionDataConfig& config) {
    actionGobj = &object;
    BeginRun();
    blackBoard = object.GetComponent<Blackboard>();
    treeOwner = object.GetComponent<TreeOwner>();
    actionContext.Init(command, entity, config, *this);
    profileTreeName.assign("Action_").append(std::to_string(config.actionEditorData.actionId));
    if (!blackBoard) return;
    blackBoard->Add(ActionStringConstant::BBNAME_ACTIONCONTEXT, &actionContext);
    blackBoard->Add(ActionStringConstant::BBNAME_ENTITY, &entity);
    blackBoard->Add(ActionStringConstant::BBNAME_ENTITY_CAMP, command.actionRequestData.srcCamp);
}

void ActionBehaviourTree::BeginRun() {
    mRun = ++ActionV2CachePool::Instance().runCount;
    mStartTime = Time::FixedNow();
}

void ActionBehaviourTree::Start() {
    if (treeOwner && !mReleased) treeOwner->StartTree();
}

void ActionBehaviourTree::Pause() {
    if (treeOwner) treeOwner->Pause();
}

void ActionBehaviourTree::Resume() {
    if (!isStop()) Start();
}

void ActionBehaviourTree::Update() {
    if (!treeOwner) return;
    const auto profiler = ProfilerFactory::GetAndStartProfiler(profileTreeName);
    treeOwner->Tick();
}

void ActionBehaviourTree::Stop() {
    if (treeOwner) treeOwner->Stop();
}

void ActionBehaviourTree::Stop(PbProtocol::EInterruptType reason) {
    if (isStop()) return;
    actionContext.SetInterruptType(reason);
    Stop();
}

void ActionBehaviourTree::Reset(const ActionCommandV2& command) {
    const ActionV2CachePool::TreeGuard guard;
    Stop();
    BeginRun();
    actionContext.UpdateData(command.actionRequestData, /*repeat=*/true);
    Start();
}

bool ActionBehaviourTree::isStop() const {
    // An action ends the first time its tree succeeds, even if the tree is set to repeat and its owner keeps running.
    return !treeOwner || !treeOwner->IsRunning() || treeOwner->RootStatus() == NodeStatus::Success;
}

bool ActionBehaviourTree::IsUnticked() const {
    return treeOwner && treeOwner->IsRunning() && treeOwner->RootStatus() == NodeStatus::Resting;
}

bool ActionBehaviourTree::StartedLaterInSameStep(const ActionBehaviourTree& other) const {
    return mRun > other.mRun && mStartTime == other.mStartTime && mStartTime == Time::FixedNow();
}

// Returns the tree's object to its pool, so that the tree can be used for another action.
void ActionBehaviourTree::Clear() {
    Stop();
    if (blackBoard) {
        blackBoard->Remove(ActionStringConstant::BBNAME_ACTIONCONTEXT);
        blackBoard->Remove(ActionStringConstant::BBNAME_ENTITY);
        blackBoard->Remove(ActionStringConstant::BBNAME_ENTITY_CAMP);
    }
    if (actionGobj) ActionV2CachePool::Instance().DeallocatedActionBTGobj(actionContext.actionID, *actionGobj);
    actionContext.Clear();
    actionGobj = nullptr;
    blackBoard = nullptr;
    treeOwner = nullptr;
}

}  // namespace Quillory
