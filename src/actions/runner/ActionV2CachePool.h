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

/// The spare commands and trees of all entities, and the way to the pooled tree objects.
class ActionV2CachePool {
public:
    static ActionV2CachePool& Instance();

    ActionV2CachePool();
    ~ActionV2CachePool();

    /// While one lasts, released trees stay as they are: their nodes may still be running, and lists may still name
    /// them.
    class Pass {
    public:
        Pass();
        /// Begins a pass that also remembers these trees, whatever becomes of their list.
        explicit Pass(std::span<const std::unique_ptr<ActionBehaviourTree>> trees);
        Pass(const Pass&) = delete;
        ~Pass();

        size_t Count() const { return mCount; }
        ActionBehaviourTree& operator[](size_t i) const { return *mPool.mRemembered[mFirst + i]; }

    private:
        ActionV2CachePool& mPool;
        size_t mFirst;
        size_t mCount = 0;
    };

    std::unique_ptr<ActionCommandV2> GetActionCommandV2();
    void PushActionCommandV2ToCache(std::unique_ptr<ActionCommandV2> command);
    std::unique_ptr<ActionBehaviourTree> GetActionBehaviourTree();
    /// Takes back a tree, which is cleared at the end of the outermost pass.
    void PushAcitonBtToCache(std::unique_ptr<ActionBehaviourTree> tree);

    /// Notes and gives the path of the action's tree. The first path of an action stays.
    const std::string& SetActionBTGObjRelativePath(const ActionDataConfig& config);
    /// A pooled tree object for the action; none without such a template.
    SceneObject* GetActionBTGobj(const ActionDataConfig& config);
    void DeallocatedActionBTGobj(int32_t actionId, SceneObject& object);
    /// Makes so many tree objects of the action lie ready.
    void ParaseAction(const ActionDataConfig& config, int count);

    /// The seconds that `ActionDeltaTime` answers. Only the action system sets them.
    float updateDeltaTime = 0;
    /// How many runs all trees have begun so far.
    uint32_t runs = 0;

private:
    void ClearReleased();

    std::vector<std::unique_ptr<ActionCommandV2>> actionCommandV2Cache;
    std::vector<std::unique_ptr<ActionBehaviourTree>> actionBTCache;
    std::vector<std::unique_ptr<ActionBehaviourTree>> mReleased;
    /// The trees that the passes remember. Those of inner passes stack on those of outer ones.
    std::vector<ActionBehaviourTree*> mRemembered;
    int mPasses = 0;
    std::unordered_map<int32_t, std::string> ms_kActionBtName;
};

}  // namespace Quillory
