#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/render/materials/RenderTexture.h"

namespace Quillory {

/// A render texture whose size follows the screen: without depth, read pixel by pixel and repeated beyond its edges.
class RTHandle {
public:
    RTHandle(float scaleX, float scaleY, GraphicsFormat format);

    /// The render texture; none after the release.
    RenderTexture* Texture() const { return mTexture.get(); }
    const std::shared_ptr<RenderTexture>& Share() const { return mTexture; }
    void Release() { mTexture.reset(); }

private:
    friend class RTHandleSystem;

    void Fit(int screenWidth, int screenHeight);

    float mScaleX;
    float mScaleY;
    std::shared_ptr<RenderTexture> mTexture;
};

/// Hands out render textures that follow the screen. Its end releases them all.
class RTHandleSystem {
public:
    RTHandleSystem();
    ~RTHandleSystem();
    RTHandleSystem(const RTHandleSystem&) = delete;

    std::shared_ptr<RTHandle> Alloc(float scaleX, float scaleY, GraphicsFormat format);

private:
    void FollowScreen();

    std::vector<std::weak_ptr<RTHandle>> mHandles;
};

}  // namespace Quillory
