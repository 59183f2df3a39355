#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// A render texture that is resized with the screen. It uses point filtering and repeat wrapping, and has no depth
/// buffer.
class RTHandle {
public:
    RTHandle(float scaleX, float scaleY, GraphicsFormat format);

    /// Returns the render texture; null after `Release`.
    RenderTexture* Texture() const { return mTexture.get(); }
    const std::shared_ptr<RenderTexture>& Share() const { return mTexture; }
    void Release() { mTexture.reset(); }

private:
    friend class RTHandleSystem;

    void ResizeTo(int screenWidth, int screenHeight);

    float mScaleX;
    float mScaleY;
    std::shared_ptr<RenderTexture> mTexture;
};

/// Allocates render textures that are resized with the screen, and releases all of them when it is destroyed.
class RTHandleSystem {
public:
    RTHandleSystem();
    ~RTHandleSystem();
    RTHandleSystem(const RTHandleSystem&) = delete;

    std::shared_ptr<RTHandle> Alloc(float scaleX, float scaleY, GraphicsFormat format);

private:
    void ResizeAll();

    std::vector<std::weak_ptr<RTHandle>> mHandles;
};

}  // namespace Quillory
