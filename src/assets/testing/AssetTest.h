#pragma once

#include "assets/AssetsManager.h"
#include "assets/testing/TestContent.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// Base of tests with content of their own: write it, then `StartAssets`.
class AssetTest : public GameTest {
protected:
    AssetTest() { Folders::SetApplicationData(Folders::PersistentData() + "/installed"); }

    /// As the launcher does it; the passes of the frames run from here on.
    void StartAssets() {
        auto& manager = SceneObject::Create("Assets").AddComponent<AssetsManager>();
        manager.Init();
        manager.StartCoroutine(AssetsManager::OnParseBundleAsync({}));
        RunFrames(3);
    }
};

}  // namespace Quillory
