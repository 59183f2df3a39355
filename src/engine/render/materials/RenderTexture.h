#pragma once

#include "engine/render/materials/Texture.h"

namespace Quillory {

/// A texture that can be drawn into. Its pixels are in graphics memory. Without a graphics device, only its size is
/// known.
class RenderTexture final : public Texture {
public:
    /// `depthBits` is 0, 16 or 24. With 24 bits, there is also a stencil buffer.
    RenderTexture(int width, int height, int depthBits = 0, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm);

    /// Returns a texture from a pool, without clearing it. A released texture is destroyed if it isn't reused within 15
    /// frames.
    static std::shared_ptr<RenderTexture> GetTemporary(int width, int height, int depthBits = 0,
                                                       GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm);
    /// Returns a texture to the pool. Does nothing if it is null. Logs an error if it isn't a temporary texture, or if
    /// it was already released.
    static void ReleaseTemporary(RenderTexture* texture);

    /// Whether compute shaders may write into the texture.
    bool enableRandomWrite = false;

    int DepthBits() const { return mDepthBits; }
    /// Creates the texture. If this isn't called, it happens when the texture is first drawn into. Returns false if the
    /// texture is too large for any device.
    bool Create();
    bool IsCreated() const { return mCreated; }

private:
    int mDepthBits;
    bool mCreated = false;
};

}  // namespace Quillory
