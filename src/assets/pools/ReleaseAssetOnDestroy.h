#pragma once

#include "assets/Asset.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Gives one use of an asset back when its scene object goes. Nothing in the game uses it: an `AssetRef` in a component
/// does that.
class ReleaseAssetOnDestroy final : public Component {
public:
    /// Takes over a use that the caller counted. One registered earlier on the same object stays counted.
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
