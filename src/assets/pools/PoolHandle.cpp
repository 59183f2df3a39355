#include "assets/pools/PoolHandle.h"

#include "assets/Assets.h"
#include "assets/pools/AssetPoolManager.h"
#include "engine/base/Debug.h"

namespace Quillory {

PoolHandle::PoolHandle(const AssetClass& type, std::string path)
    : mPools(AssetPoolManager::Instance()), mPath(std::move(path)) {
    if (!mPools) return;
    const AssetPool::AssetType assetType = AssetPool::TypeOf(type);
    const bool isFirst = !mPools->Find(mPath);
    PoolItem object = mPools->Allocated(assetType, mPath);
    // If this path was first requested as another type of asset, its pool contains objects of that type.
    const bool fits = assetType == AssetPool::GameObject ? object.Object() != nullptr
                                                         : object.Asset() && &object.Asset()->Class() == &type;
    if (fits) {
        mItem = std::move(object);
    } else if (mPools) {
        // Still null-checked: creating the object may have run code that destroys the pools.
        mPools->Deallocated(assetType, mPath, object);
    }
    // Warn only once for each path.
    if (!fits && isFirst && !mPath.empty()) Debug::LogWarning("There is no {0} asset {1}", type.kind, mPath);
}

PoolHandle& PoolHandle::operator=(PoolHandle&& other) noexcept {
    PoolHandle before(std::move(other));
    Swap(before);
    return *this;
}

PoolHandle::~PoolHandle() {
    if (!mItem) return;
    if (const auto pool = mPools ? mPools->Find(mPath) : nullptr) pool->DeallocatedObject(mItem);
    else if (SceneObject* object = mItem.Object()) object->Destroy();
}

void PoolHandle::Swap(PoolHandle& other) noexcept {
    std::swap(mItem, other.mItem);
    std::swap(mPools, other.mPools);
    std::swap(mPath, other.mPath);
}

PooledObject::PooledObject(std::string path) : PoolHandle(kAssetClass<ObjectTemplate>, std::move(path)) {}

}  // namespace Quillory
