#pragma once

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/RTHandleSystem.h"

namespace Quillory {

/// Starts, updates and shuts down the asset layer. Also owns the render textures that are resized with the screen.
class AssetsManager final : public Component, public IManager {
public:
    bool Init() override;
    /// Unloads all assets, and all bundles except the shaders.
    void Terminate() override;

    /// Reads the bundle manifest and the list of asset paths, and calls `finish` in the next frame. Throws if there is
    /// no manifest, so that startup doesn't continue.
    static Routine OnParseBundleAsync(Delegate<void()> finish);

    std::shared_ptr<RTHandle> AllocRTHandle(float scaleX, float scaleY, GraphicsFormat format);
    void ReleaseRTHandle(const std::shared_ptr<RTHandle>& handle);

protected:
    void Update() override;

private:
    std::unique_ptr<RTHandleSystem> m_kGlobalRTHandleSystem;
};

}  // namespace Quillory
