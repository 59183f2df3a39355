#pragma once

#include "assets/bundle/AssetBundle.h"

namespace Quillory {

/// A load that runs in a later frame. It is cancelled if all references to the request are released first.
class LoadRequest {
public:
    virtual ~LoadRequest() = default;

    bool IsDone() const { return mDone; }

protected:
    /// Adds a load to the queue, which is processed for a few milliseconds per frame: the highest priority first, then
    /// the oldest.
    static void Queue(const std::shared_ptr<LoadRequest>& request, int priority = 0);

    /// Runs the load now, unless it has already run.
    void Finish();
    virtual void Load() = 0;

private:
    friend struct LoadQueue;

    bool mDone = false;
};

/// Opens a bundle file.
class AssetBundleCreateRequest final : public LoadRequest {
public:
    static std::shared_ptr<AssetBundleCreateRequest> FromFile(std::string path, uint32_t check = 0);
    static std::shared_ptr<AssetBundleCreateRequest> FromMemory(std::string bytes, std::string origin,
                                                                int priority = 0);

    /// Returns the opened bundle; null if it couldn't be opened. If the request is still in the queue, opens the bundle
    /// now.
    const std::shared_ptr<AssetBundle>& Bundle();

private:
    void Load() override;

    std::string mPath;
    uint32_t mCheck = 0;
    std::optional<std::string> mBytes;
    std::shared_ptr<AssetBundle> mBundle;
};

/// Loads one asset of a bundle.
class AssetBundleRequest final : public LoadRequest {
public:
    static std::shared_ptr<AssetBundleRequest> Start(std::shared_ptr<AssetBundle> bundle, std::string name,
                                                     const AssetClass* type);

    /// The loaded asset. Null until the load is done, or if there is no such asset.
    const std::shared_ptr<AssetObject>& Asset() const { return mAsset; }

private:
    void Load() override;

    std::shared_ptr<AssetBundle> mBundle;
    std::string mName;
    const AssetClass* mType = nullptr;
    std::shared_ptr<AssetObject> mAsset;
};

}  // namespace Quillory
