#pragma once

#include <string>
#include <string_view>

#include "assets/pools/PoolObject.h"

/// The pool of the bots' trees. Each object contains a `BehaviourTree`, whose name is its path in the pool.
namespace Quillory::CreationUtility {

/// Returns the tree's path in the pool. The string exists until the game exits.
const std::string& GetBTRelativePath(int id);
const std::string& GetBTRelativePath(std::string_view name);

/// Takes a tree from the pool. Null if there is no such tree.
PoolObject GetBehaviourTree(int id);
PoolObject GetBehaviourTree(std::string_view name);

/// The next three functions stop a tree and return it to the pool, together with its nested trees. They ignore objects
/// that aren't trees.
void ReleaseBehaviourTree(int id, const PoolObject& tree);
void DeallocatedBT(const std::string& path, const PoolObject& tree);
/// Ignores `name`, and uses the tree's own name.
void DeallocatedAllBT(std::string_view name, const PoolObject& tree);

/// Makes sure that the pool contains the tree and all its nested trees.
void ReloadBT(int id);

}  // namespace Quillory::CreationUtility
