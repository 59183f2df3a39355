#pragma once

#include "engine/content/AssetObject.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Something that a pool lends: a scene object or an asset. Converts to false if it is empty or the scene object was
/// destroyed.
class PoolItem {
public:
    PoolItem() = default;
    PoolItem(std::nullptr_t) {}
    PoolItem(SceneObject* object) : mObject(object) {}
    PoolItem(SceneObject& object) : mObject(&object) {}
    PoolItem(std::shared_ptr<AssetObject> asset) : mAsset(std::move(asset)) {}

    explicit operator bool() const { return mObject || mAsset; }
    bool operator==(const PoolItem&) const = default;

    SceneObject* Object() const { return mObject.Get(); }
    const std::shared_ptr<AssetObject>& Asset() const { return mAsset; }
    /// Returns the asset as a T. Null if it is of another class.
    template <class T>
    T* As() const {
        return mAsset ? mAsset->As<T>() : nullptr;
    }

private:
    Ref<SceneObject> mObject;
    std::shared_ptr<AssetObject> mAsset;
};

}  // namespace Quillory
