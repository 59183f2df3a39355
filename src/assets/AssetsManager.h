#pragma once

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/RTHandleSystem.h"

namespace Quillory {

/// Starts the asset layer, gives it its pass every frame, and ends it. Owns the render textures of the screen's size.
class AssetsManager final : public Component, public IManager {
public:
    bool Init() override;
    /// Unloads all assets and bundles but the shaders.
    void Terminate() override;

    /// Reads the bundles' manifest and the paths of the assets, then calls `finish` one frame later. Fails when nothing
    /// can be loaded, so that the start does not go on.
    static Routine OnParseBundleAsync(Delegate<void()> finish);

    std::shared_ptr<RTHandle> AllocRTHandle(float scaleX, float scaleY, GraphicsFormat format);
    void ReleaseRTHandle(const std::shared_ptr<RTHandle>& handle);

protected:
    void Update() override;

private:
    std::unique_ptr<RTHandleSystem> m_kGlobalRTHandleSystem;
};

}  // namespace Quillory
