#include "actions/runner/ActionV2CachePool.h"

#include "actions/config/ActionDataConfig.h"
#include "actions/runner/ActionBehaviourTree.h"
#include "assets/pools/AssetPoolManager.h"
#include "engine/base/IdleMemory.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

template <class T>
std::unique_ptr<T> TakeLastOrNew(std::vector<std::unique_ptr<T>>& spare) {
    if (spare.empty()) return std::make_unique<T>();
    std::unique_ptr<T> last = std::move(spare.back());
    spare.pop_back();
    AllowAccess(last.get());
    return last;
}

}  // namespace

float ActionDeltaTime() {
    return ActionV2CachePool::Instance().updateDeltaTime;
}

ActionV2CachePool& ActionV2CachePool::Instance() {
    return Runtime::State<ActionV2CachePool>();
}

ActionV2CachePool::ActionV2CachePool() = default;
ActionV2CachePool::~ActionV2CachePool() {
    for (const auto& command : actionCommandV2Cache) AllowAccess(command.get());
    for (const auto& tree : actionBTCache) AllowAccess(tree.get());
}

ActionV2CachePool::TreeGuard::TreeGuard() : mPool(Instance()), mFirst(mPool.mStoredTrees.size()) {
    ++mPool.mGuardCount;
}

ActionV2CachePool::TreeGuard::TreeGuard(std::span<const std::unique_ptr<ActionBehaviourTree>> trees) : TreeGuard() {
    mCount = trees.size();
    for (const auto& tree : trees) mPool.mStoredTrees.push_back(tree.get());
}

ActionV2CachePool::TreeGuard::~TreeGuard() {
    mPool.mStoredTrees.resize(mFirst);
    if (mPool.mGuardCount == 1) mPool.ClearReleased();
    --mPool.mGuardCount;
}

void ActionV2CachePool::ClearReleased() {
    // Clearing a tree stops it, which may release others.
    while (!mReleased.empty()) {
        auto tree = TakeLastOrNew(mReleased);
        tree->Clear();
        ForbidAccess(tree.get());
        actionBTCache.push_back(std::move(tree));
    }
}

std::unique_ptr<ActionCommandV2> ActionV2CachePool::GetActionCommandV2() {
    return TakeLastOrNew(actionCommandV2Cache);
}

void ActionV2CachePool::PushActionCommandV2ToCache(std::unique_ptr<ActionCommandV2> command) {
    command->Reset();
    ForbidAccess(command.get());
    actionCommandV2Cache.push_back(std::move(command));
}

std::unique_ptr<ActionBehaviourTree> ActionV2CachePool::GetActionBehaviourTree() {
    auto tree = TakeLastOrNew(actionBTCache);
    tree->mReleased = false;
    return tree;
}

void ActionV2CachePool::PushAcitonBtToCache(std::unique_ptr<ActionBehaviourTree> tree) {
    // The last guard that ends returns the released trees to the pool. Usually, that is this one.
    const TreeGuard guard;
    tree->mReleased = true;
    mReleased.push_back(std::move(tree));
}

const std::string& ActionV2CachePool::SetActionBTGObjRelativePath(const ActionDataConfig& config) {
    return ms_kActionBtName.try_emplace(config.actionEditorData.actionId, config.actionPath).first->second;
}

SceneObject* ActionV2CachePool::GetActionBTGobj(const ActionDataConfig& config) {
    const std::string& path = SetActionBTGObjRelativePath(config);
    AssetPoolManager* pools = AssetPoolManager::Instance();
    if (!pools || path.empty()) return nullptr;
    const PoolItem pooled = pools->Allocated(AssetPool::GameObject, path);
    if (!pooled.Object()) pools->Deallocated(AssetPool::GameObject, path, pooled);
    return pooled.Object();
}

void ActionV2CachePool::DeallocatedActionBTGobj(int32_t actionId, SceneObject& object) {
    const auto path = ms_kActionBtName.find(actionId);
    AssetPoolManager* pools = AssetPoolManager::Instance();
    if (pools && path != ms_kActionBtName.end()) pools->Deallocated(AssetPool::GameObject, path->second, object);
}

void ActionV2CachePool::ParaseAction(const ActionDataConfig& config, int count) {
    SetActionBTGObjRelativePath(config);
    std::vector<Ref<SceneObject>> created;
    for (int i = 0; i < count; ++i) created.emplace_back(GetActionBTGobj(config));
    for (const auto& object : created) {
        if (object) DeallocatedActionBTGobj(config.actionEditorData.actionId, *object);
    }
}

}  // namespace Quillory
