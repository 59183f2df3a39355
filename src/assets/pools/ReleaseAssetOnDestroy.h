#pragma once

#include "assets/Asset.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Component that releases an asset when its scene object is destroyed. Unused: the game uses `AssetRef`, which does
/// the same.
class ReleaseAssetOnDestroy final : public Component {
public:
    /// Releases `asset` when `go` is destroyed, so the caller must not release it. Only one asset can be registered per
    /// object: an asset that was registered earlier is never released.
    static ReleaseAssetOnDestroy& Register(SceneObject& go, std::shared_ptr<Asset> asset) {
        auto* component = go.GetComponent<ReleaseAssetOnDestroy>();
        if (!component) component = &go.AddComponent<ReleaseAssetOnDestroy>();
        component->asset = std::move(asset);
        return *component;
    }

    std::shared_ptr<Asset> asset;

protected:
    void OnDestroy() override {
        if (asset) std::exchange(asset, nullptr)->Release();
    }
};

}  // namespace Quillory
