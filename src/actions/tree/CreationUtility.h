#pragma once

#include <string>
#include <string_view>

#include "assets/pools/PoolObject.h"

/// The pool of the bots' trees. What it lends holds a `BehaviourTree`, whose name is its path.
namespace Quillory::CreationUtility {

/// The tree's path in the pool. The text lasts for the run.
const std::string& GetBTRelativePath(int id);
const std::string& GetBTRelativePath(std::string_view name);

/// A tree out of the pool; none when there is no such tree.
PoolObject GetBehaviourTree(int id);
PoolObject GetBehaviourTree(std::string_view name);

/// These three give a tree back. They stop it, give its nested trees back first, and pass over what is no tree.
void ReleaseBehaviourTree(int id, const PoolObject& tree);
void DeallocatedBT(const std::string& path, const PoolObject& tree);
/// Gives the tree back under its own name, whatever `name` says.
void DeallocatedAllBT(std::string_view name, const PoolObject& tree);

/// Makes sure that the pool holds the tree and each of its nested trees.
void ReloadBT(int id);

}  // namespace Quillory::CreationUtility
