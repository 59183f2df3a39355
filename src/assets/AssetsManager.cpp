#include "assets/AssetsManager.h"

#include "assets/Assets.h"
#include "assets/Bundles.h"

namespace Quillory {

bool AssetsManager::Init() {
    m_kGlobalRTHandleSystem = std::make_unique<RTHandleSystem>();
    return true;
}

void AssetsManager::Terminate() {
    Assets::Unload();
    Bundles::Unload();
    m_kGlobalRTHandleSystem = nullptr;
}

Routine AssetsManager::OnParseBundleAsync(Delegate<void()> finish) {
    if (!Bundles::Init()) throw Error("Assets can't be loaded: the bundle manifest is missing");
    Assets::Init();
    co_await NextFrame{};
    finish();
}

std::shared_ptr<RTHandle> AssetsManager::AllocRTHandle(float scaleX, float scaleY, GraphicsFormat format) {
    return need(m_kGlobalRTHandleSystem.get(), "render textures").Alloc(scaleX, scaleY, format);
}

void AssetsManager::ReleaseRTHandle(const std::shared_ptr<RTHandle>& handle) {
    if (handle) handle->Release();
}

void AssetsManager::Update() {
    // Update the assets first, so that a bundle counts as unused in the same frame in which its last asset is unloaded.
    Assets::Update();
    Bundles::Update();
}

}  // namespace Quillory
