#pragma once

#include "assets/Asset.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Releases one use of an asset when its scene object is destroyed. The game itself doesn't need it: an `AssetRef` in a
/// component does the same.
class ReleaseAssetOnDestroy final : public Component {
public:
    /// Takes over one use of the asset from the caller. An asset that was registered earlier on the same object is
    /// never released.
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
