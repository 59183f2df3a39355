#include "actions/runner/ActionV2Component.h"

#include "actions/config/ActionConfigManager.h"
#include "battle/BattleWorld.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

int32_t ActionIdOf(const std::unique_ptr<ActionBehaviourTree>& tree) {
    return tree->actionContext.actionID;
}

}  // namespace

ActionCommandV2& ActionV2Component::AddActionCommand() {
    return *commandQueue.emplace_back(ActionV2CachePool::Instance().GetActionCommandV2());
}

ActionCommandV2& ActionV2Component::Queue(int32_t actionId, ActionCommandOption option) {
    ActionCommandV2& command = AddActionCommand();
    command.actionRequestData.actionID = actionId;
    command.option = option;
    return command;
}

std::unique_ptr<ActionCommandV2> ActionV2Component::PopCommand() {
    if (mHandledCount < commandQueue.size()) return std::move(commandQueue[mHandledCount++]);
    commandQueue.clear();
    mHandledCount = 0;
    return nullptr;
}

ActionV2Component::Trees ActionV2Component::GetRuningActionBTsByActionId(int32_t actionId) const {
    const auto first = std::ranges::find(mTrees, actionId, ActionIdOf);
    return {first, std::find_if(first, mTrees.end(), [&](const auto& tree) { return ActionIdOf(tree) != actionId; })};
}

int32_t ActionV2Component::GetSameActionIdRuningCount(int32_t actionId) const {
    int32_t count = 0;
    for (const auto& tree : GetRuningActionBTsByActionId(actionId)) count += !tree->isStop();
    return count;
}

ActionBehaviourTree* ActionV2Component::GetSameRuningActionBT(const ActionCommandV2& command) const {
    const ActionRequestData& request = command.actionRequestData;
    for (const auto& tree : GetRuningActionBTsByActionId(request.actionID)) {
        if (request.srcIndex == 0 || tree->actionContext.srcIndex == request.srcIndex) return tree.get();
    }
    return nullptr;
}

void ActionV2Component::KeepOrderOfStarts(int32_t actionId) {
    const auto isAhead = [&](const auto& tree) { return ActionIdOf(tree) != actionId && tree->IsUnticked(); };
    if (std::ranges::none_of(mTrees, isAhead) || std::erase(mActionOrder, actionId) == 0) return;
    mActionOrder.push_back(actionId);
    const auto first = std::ranges::find(mTrees, actionId, ActionIdOf);
    std::rotate(first, first + std::ranges::count(mTrees, actionId, ActionIdOf), mTrees.end());
}

bool ActionV2Component::CreateActionBT(const ActionCommandV2& command) {
    const int32_t actionId = command.actionRequestData.actionID;
    auto& configs = ActionConfigManager::sharedInstance();
    auto& pool = ActionV2CachePool::Instance();
    const ActionDataConfig* config = configs.GetActionDataConfig(actionId);
    if (!config) return false;
    SceneObject* object = pool.GetActionBTGobj(*config);
    if (!object) {
        configs.ReleaseAction(actionId);
        return false;
    }
    auto tree = pool.GetActionBehaviourTree();
    tree->Init(*object, command, *GetEntity(), *config);

    const auto rank = [this](int32_t id) { return std::ranges::find(mActionOrder, id) - mActionOrder.begin(); };
    if (std::ranges::count(mActionOrder, actionId) == 0) mActionOrder.push_back(actionId);
    const auto position = std::ranges::upper_bound(mTrees, rank(actionId), {},
                                                   [&](const auto& other) { return rank(ActionIdOf(other)); });
    ActionBehaviourTree& placed = **mTrees.insert(position, std::move(tree));
    placed.Start();
    return !placed.isStop();
}

void ActionV2Component::RemoveActionBT(ActionBehaviourTree& tree) {
    const auto position = std::ranges::find_if(mTrees, [&](const auto& own) { return own.get() == &tree; });
    if (position == mTrees.end()) return;
    std::unique_ptr<ActionBehaviourTree> removed = std::move(*position);
    mTrees.erase(position);
    ActionConfigManager::sharedInstance().ReleaseAction(ActionIdOf(removed));
    ActionV2CachePool::Instance().PushAcitonBtToCache(std::move(removed));
}

void ActionV2Component::StopAndRemove(Trees trees, PbProtocol::EInterruptType reason) {
    VisitTrees(trees, [&](ActionBehaviourTree& tree) {
        tree.Stop(reason);
        // Stopping the tree may have destroyed the entity, which releases all its trees.
        if (!tree.IsReleased()) RemoveActionBT(tree);
    });
}

void ActionV2Component::InterruptActionByActionBT(ActionBehaviourTree& tree) {
    for (const auto& own : mTrees) {
        if (own.get() == &tree && !tree.isStop()) return StopAndRemove({&own, 1}, PbProtocol::EInterruptType_Force);
    }
}

void ActionV2Component::RemoveAction(int32_t actionId, PbProtocol::EInterruptType reason) {
    StopAndRemove(GetRuningActionBTsByActionId(actionId), reason);
}

void ActionV2Component::RemoveAllAction(PbProtocol::EInterruptType reason) {
    mActionOrder.clear();
    StopAndRemove(mTrees, reason);
}

template <class Test>
void ActionV2Component::DropQueuedStarts(Test&& test) {
    std::vector<std::unique_ptr<ActionCommandV2>> dropped;
    for (size_t i = mHandledCount; i < commandQueue.size(); ++i) {
        if (commandQueue[i]->option == ActionCommandOption::Add && test(*commandQueue[i]))
            dropped.push_back(std::move(commandQueue[i]));
    }
    commandQueue.erase(
        std::remove(commandQueue.begin() + static_cast<ptrdiff_t>(mHandledCount), commandQueue.end(), nullptr),
        commandQueue.end());
    for (auto& command : dropped) {
        command->onDropped();
        ActionV2CachePool::Instance().PushActionCommandV2ToCache(std::move(command));
    }
}

void ActionV2Component::DropStarts(int32_t actionId) {
    DropQueuedStarts([&](const ActionCommandV2& command) { return command.actionRequestData.actionID == actionId; });
}

void ActionV2Component::DropRelayedStarts(std::span<const int32_t> keptActions, bool keepsThrows) {
    DropQueuedStarts([&](const ActionCommandV2& command) {
        const bool isKeptThrow = keepsThrows && (command.actionRequestData.dataMask & ActionMask::Motion) != 0;
        return command.isRelayed && !isKeptThrow &&
               std::ranges::count(keptActions, command.actionRequestData.actionID) == 0;
    });
}

void ActionV2Component::CancelAction(int32_t actionId) {
    const Ref own(this);
    DropStarts(actionId);
    if (own) RemoveAction(actionId, PbProtocol::EInterruptType_Force);
}

void ActionV2Component::BeginMonsterDeadAction() {
    if (mCountedBy) return;
    mCountedBy = GetSceneComponent<PVE2MonsterDataComponent>();
    if (mCountedBy) ++mCountedBy->CurrentMonsterDeadAction;
}

void ActionV2Component::EndMonsterDeadAction() {
    if (const auto monsters = std::exchange(mCountedBy, nullptr)) --monsters->CurrentMonsterDeadAction;
}

void ActionV2Component::InternalDestroy() {
    const LifeHandle life = GetLifeHandle();
    const bool alive = life.Alive();
    RemoveAllAction(PbProtocol::EInterruptType_None);
    if (alive && !life.Alive()) return;
    // Clear the queue last, because the stop handlers may have added commands.
    while (auto command = PopCommand()) ActionV2CachePool::Instance().PushActionCommandV2ToCache(std::move(command));
    EndMonsterDeadAction();
    bActionDestroyEntity = false;
    deadAction = 0;
    LastUpdateTime = 0;
}

void ActionV2Component::OnEntityDestroy(GameEntity&) {
    InternalDestroy();
}

void ActionV2Component::OnGameOver(GameEntity&) {
    InternalDestroy();
}

REGISTER_ENTITY_COMPONENT(ActionV2Component)

}  // namespace Quillory
