#pragma once

#include <string>
#include <string_view>

#include "assets/pools/PoolObject.h"

/// The pool of the bots' behaviour trees. The pool finds a tree by its path, which is also stored in
/// `BehaviourTree::name`.
namespace Quillory::CreationUtility {

/// Returns the tree's path in the pool. The string exists until the game exits.
const std::string& GetBTRelativePath(int id);
const std::string& GetBTRelativePath(std::string_view name);

/// Takes a tree from the pool. Null if the tree doesn't exist.
PoolObject GetBehaviourTree(int id);
PoolObject GetBehaviourTree(std::string_view name);

/// Stops a tree, and returns it and its nested trees to the pool. Ignores objects that aren't trees.
void ReleaseBehaviourTree(int id, const PoolObject& tree);
/// Stops the tree with this path, and returns it and its nested trees to the pool.
void DeallocatedBT(const std::string& path, const PoolObject& tree);
/// Stops a tree, and returns it and its nested trees to the pool. Uses the path that is stored in the tree and ignores
/// `name`.
void DeallocatedAllBT(std::string_view name, const PoolObject& tree);

/// Loads a bot's behaviour tree and the trees directly nested in it, so that the pool contains them when they are
/// needed.
void ReloadBT(int id);

}  // namespace Quillory::CreationUtility
