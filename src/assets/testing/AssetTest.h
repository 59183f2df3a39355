#pragma once

#include "assets/AssetsManager.h"
#include "assets/testing/TestContent.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// Base class of tests that load assets. Write the assets with `TestContent`, then call `StartAssets`.
class AssetTest : public GameTest {
protected:
    AssetTest() { Folders::SetApplicationData(Folders::PersistentData() + "/installed"); }

    /// Starts the asset layer in the same way as the launcher. From then on, the layer is updated every frame.
    void StartAssets() {
        auto& manager = SceneObject::Create("Assets").AddComponent<AssetsManager>();
        manager.Init();
        manager.StartCoroutine(AssetsManager::OnParseBundleAsync({}));
        RunFrames(3);
    }
};

}  // namespace Quillory
