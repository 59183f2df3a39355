#pragma once

#include "assets/loaders/AbstractResourceLoader.h"
#include "engine/content/AssetObject.h"

namespace Quillory {

using AssetFileBridgeDelegate = Delegate<void(bool isOk, AssetObject* resultObj)>;

/// Loads one asset from the program's own resources.
class AssetFileLoader final : public AbstractResourceLoader {
public:
    static std::shared_ptr<AssetFileLoader> Load(const std::string& path,
                                                 const AssetFileBridgeDelegate& assetFileLoadedCallback,
                                                 LoaderMode loaderMode);

    AssetObject* asset() const { return static_cast<AssetObject*>(result().get()); }
    /// Always 0: a single file has no intermediate steps.
    float progress() const override { return 0; }

protected:
    void Init(const std::string& url, LoaderMode mode) override;
};

}  // namespace Quillory
