#pragma once

#include <string>
#include <string_view>

#include "assets/pools/PoolItem.h"

/// The pool of the bots' behaviour trees. The pool finds a tree by its path, which is also stored in
/// `BehaviourTree::name`.
namespace Quillory::CreationUtility {

/// Returns the tree's path in the pool. The string exists until the game exits.
const std::string& GetBTRelativePath(int id);
const std::string& GetBTRelativePath(std::string_view name);

/// Takes a tree from the pool. Null if the tree doesn't exist.
PoolItem GetBehaviourTree(int id);
PoolItem GetBehaviourTree(std::string_view name);

/// Stops a tree, and returns it and its nested trees to the pool. Ignores objects that aren't trees.
void ReleaseBehaviourTree(int id, const PoolItem& tree);
/// Stops the tree with this path, and returns it and its nested trees to the pool.
void DeallocatedBT(const std::string& path, const PoolItem& tree);
/// Stops a tree, and returns it and its nested trees to the pool. Uses the path that is stored in the tree and ignores
/// `name`.
void DeallocatedAllBT(std::string_view name, const PoolItem& tree);

/// Loads a bot's behaviour tree and the trees directly nested in it, so that the pool contains them when they are
/// needed.
void ReloadBT(int id);

}  // namespace Quillory::CreationUtility
