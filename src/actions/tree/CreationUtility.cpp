#include "actions/tree/CreationUtility.h"

#include "actions/tree/SubTree.h"
#include "assets/pools/AssetPoolManager.h"
#include "engine/base/Runtime.h"

namespace Quillory::CreationUtility {

namespace {

constexpr std::string_view sBTIDResName = "Data/Json/AI2_{0}";
constexpr std::string_view sBTResPath = "Data/Json/{0}";

struct TreeAssetNames {
    std::map<int, std::string> byId;
    std::map<std::string, std::string, std::less<>> byName;
};

/// Inserts `key` into `pattern`. Stores the result in `paths`, so that each path is only formatted once.
template <class Map, class Key>
const std::string& CachedPath(Map& paths, std::string_view pattern, Key key) {
    const auto found = paths.find(key);
    return found != paths.end() ? found->second : paths.emplace(key, Format(pattern, key)).first->second;
}

PoolItem TakeTree(const std::string& path) {
    AssetPoolManager* pools = AssetPoolManager::Instance();
    const PoolItem taken = pools ? pools->Allocated(AssetPool::BehaviourTree, path) : nullptr;
    auto* tree = taken.As<BehaviourTree>();
    if (!tree) return nullptr;
    // `DeallocatedAllBT` needs the path to find the tree's pool.
    tree->name = path;
    return taken;
}

}  // namespace

const std::string& GetBTRelativePath(int id) {
    return CachedPath(Runtime::State<TreeAssetNames>().byId, sBTIDResName, id);
}

const std::string& GetBTRelativePath(std::string_view name) {
    return CachedPath(Runtime::State<TreeAssetNames>().byName, sBTResPath, name);
}

PoolItem GetBehaviourTree(int id) {
    return TakeTree(GetBTRelativePath(id));
}

PoolItem GetBehaviourTree(std::string_view name) {
    return TakeTree(GetBTRelativePath(name));
}

void ReleaseBehaviourTree(int id, const PoolItem& tree) {
    DeallocatedBT(GetBTRelativePath(id), tree);
}

void DeallocatedBT(const std::string& path, const PoolItem& tree) {
    if (!tree.As<BehaviourTree>()) return;
    // Copy the reference, because `tree` may be a field of an object that clears this field when the tree stops.
    const PoolItem held = tree;
    // Stops the tree and returns its nested trees to the pool. The new nodes are for the next user.
    held.As<BehaviourTree>()->RecreateNodes();
    if (AssetPoolManager* pools = AssetPoolManager::Instance())
        pools->Deallocated(AssetPool::BehaviourTree, path, held);
}

void DeallocatedAllBT(std::string_view, const PoolItem& tree) {
    if (const auto* pooled = tree.As<BehaviourTree>()) DeallocatedBT(pooled->name, tree);
}

void ReloadBT(int id) {
    // Taking the tree from the pool loads it.
    const PoolItem tree = GetBehaviourTree(id);
    if (!tree) return;

    for (const TreeNode* node : tree.As<BehaviourTree>()->GetAllNodes()) {
        const auto* nested = dynamic_cast<const SubTree*>(node);
        // A nested tree without a name is part of this tree's file.
        if (!nested || nested->TreeName().empty()) continue;
        AssetPoolManager::Instance()->Reserve(AssetPool::BehaviourTree, GetBTRelativePath(nested->TreeName()), 1);
    }

    ReleaseBehaviourTree(id, tree);
}

}  // namespace Quillory::CreationUtility
