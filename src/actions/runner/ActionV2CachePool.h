#pragma once

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace Quillory {

class ActionBehaviourTree;
class SceneObject;
struct ActionCommandV2;
struct ActionDataConfig;

/// Pools of commands, trees and tree objects for the actions of all entities.
class ActionV2CachePool {
public:
    static ActionV2CachePool& Instance();

    ActionV2CachePool();
    ~ActionV2CachePool();

    /// While a `TreeGuard` exists, released trees aren't cleared, because their nodes may still be running, and lists
    /// may still refer to them.
    class TreeGuard {
    public:
        TreeGuard();
        /// Also copies the list `trees`, so that a loop over the guard is safe even if the original list changes.
        explicit TreeGuard(std::span<const std::unique_ptr<ActionBehaviourTree>> trees);
        TreeGuard(const TreeGuard&) = delete;
        ~TreeGuard();

        size_t Count() const { return mCount; }
        ActionBehaviourTree& operator[](size_t i) const { return *mPool.mStoredTrees[mFirst + i]; }

    private:
        ActionV2CachePool& mPool;
        size_t mFirst;
        size_t mCount = 0;
    };

    std::unique_ptr<ActionCommandV2> GetActionCommandV2();
    void PushActionCommandV2ToCache(std::unique_ptr<ActionCommandV2> command);
    std::unique_ptr<ActionBehaviourTree> GetActionBehaviourTree();
    /// Releases a tree. It is cleared and returned to the pool as soon as no `TreeGuard` exists.
    void PushAcitonBtToCache(std::unique_ptr<ActionBehaviourTree> tree);

    /// Stores the path of the action's tree and returns it. If a path is already stored for the action, keeps that one.
    const std::string& SetActionBTGObjRelativePath(const ActionDataConfig& config);
    /// Returns a pooled tree object for the action, or null if its template is missing.
    SceneObject* GetActionBTGobj(const ActionDataConfig& config);
    void DeallocatedActionBTGobj(int32_t actionId, SceneObject& object);
    /// Creates `count` tree objects for the action in advance.
    void ParaseAction(const ActionDataConfig& config, int count);

    /// The value that `ActionDeltaTime` returns. Only the action system sets it.
    float updateDeltaTime = 0;
    /// Number of runs started so far, across all trees.
    uint32_t runCount = 0;

private:
    void ClearReleased();

    std::vector<std::unique_ptr<ActionCommandV2>> actionCommandV2Cache;
    std::vector<std::unique_ptr<ActionBehaviourTree>> actionBTCache;
    std::vector<std::unique_ptr<ActionBehaviourTree>> mReleased;
    /// The trees stored by all existing `TreeGuard`s. Each guard refers to its own part of this list.
    std::vector<ActionBehaviourTree*> mStoredTrees;
    int mGuardCount = 0;
    std::unordered_map<int32_t, std::string> ms_kActionBtName;
};

}  // namespace Quillory
