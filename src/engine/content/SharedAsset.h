#pragma once

#include <memory>
#include <string>

#include "engine/base/InstanceId.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

/// Base class of assets that several objects can share. Create assets with `std::make_shared`, so that an `AssetRef`
/// can share ownership even if it is given a plain pointer. A copy of an asset has its own instance ID.
class SharedAsset : public Tracked, public std::enable_shared_from_this<SharedAsset> {
public:
    const std::string& Name() const { return mName; }
    void SetName(std::string name) { mName = std::move(name); }
    int32_t InstanceId() const { return mInstanceId; }

protected:
    explicit SharedAsset(std::string_view name = {}) : mName(name) {}
    SharedAsset(const SharedAsset& other) : Tracked(), enable_shared_from_this(), mName(other.mName) {}
    SharedAsset& operator=(const SharedAsset& other) {
        mName = other.mName;
        return *this;
    }
    ~SharedAsset() = default;

private:
    std::string mName;
    int32_t mInstanceId = NextInstanceId();
};

}  // namespace Quillory
