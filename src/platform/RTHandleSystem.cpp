#include "platform/RTHandleSystem.h"

#include "engine/application/Screen.h"
#include "engine/math/Numbers.h"

namespace Quillory {

RTHandle::RTHandle(float scaleX, float scaleY, GraphicsFormat format)
    : mScaleX(scaleX), mScaleY(scaleY), mTexture(std::make_shared<RenderTexture>(1, 1, 0, format)) {
    mTexture->filter = FilterMode::Point;
    mTexture->wrap = TextureWrap::Repeat;
}

void RTHandle::ResizeTo(int screenWidth, int screenHeight) {
    if (!mTexture) return;
    mTexture->Resize(RoundToInt(screenWidth * mScaleX), RoundToInt(screenHeight * mScaleY));
}

RTHandleSystem::RTHandleSystem() {
    Screen::OnSizeChange(Bind<void(), &RTHandleSystem::ResizeAll>(this));
}

RTHandleSystem::~RTHandleSystem() {
    Screen::RemoveOnSizeChange(Bind<void(), &RTHandleSystem::ResizeAll>(this));
    for (const auto& kept : mHandles) {
        if (const auto handle = kept.lock()) handle->Release();
    }
}

std::shared_ptr<RTHandle> RTHandleSystem::Alloc(float scaleX, float scaleY, GraphicsFormat format) {
    auto handle = std::make_shared<RTHandle>(scaleX, scaleY, format);
    handle->ResizeTo(Screen::Width(), Screen::Height());
    std::erase_if(mHandles, [](const auto& kept) { return kept.expired(); });
    mHandles.push_back(handle);
    return handle;
}

void RTHandleSystem::ResizeAll() {
    for (const auto& kept : mHandles) {
        if (const auto handle = kept.lock()) handle->ResizeTo(Screen::Width(), Screen::Height());
    }
}

}  // namespace Quillory
