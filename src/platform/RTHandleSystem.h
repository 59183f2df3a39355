#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace Quillory {

/// What each pixel of a render texture holds.
enum class GraphicsFormat : int32_t { R8G8B8A8_UNorm = 8, R16G16B16A16_SFloat = 48, B10G11R11_UFloatPack32 = 74 };

/// A picture that is drawn into, in one layer, without depth, read pixel by pixel and repeated beyond its edges.
/// Headless it has only its measures.
struct RenderTexture {
    int width = 0;
    int height = 0;
    GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm;
};

/// A render texture whose size follows the screen.
class RTHandle {
public:
    RTHandle(float scaleX, float scaleY, GraphicsFormat format)
        : mScaleX(scaleX), mScaleY(scaleY), mTexture(RenderTexture{.format = format}) {}

    /// None after the release.
    const RenderTexture* Texture() const { return mTexture ? &*mTexture : nullptr; }
    void Release() { mTexture.reset(); }

private:
    friend class RTHandleSystem;

    void Fit(int screenWidth, int screenHeight);

    float mScaleX;
    float mScaleY;
    std::optional<RenderTexture> mTexture;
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
