#pragma once

#include "engine/render/materials/Texture.h"

namespace Quillory {

/// A picture that is drawn into. Its pixels lie in the graphics device: headless it has only its measures.
class RenderTexture final : public Texture {
public:
    /// `depthBits` is 0, 16 or 24; the last comes with a stencil.
    RenderTexture(int width, int height, int depthBits = 0, GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm);

    /// Out of a pool, with whatever was last drawn into it. One that is not taken again for 15 frames is dropped.
    static std::shared_ptr<RenderTexture> GetTemporary(int width, int height, int depthBits = 0,
                                                       GraphicsFormat format = GraphicsFormat::R8G8B8A8_UNorm);
    /// Nothing for none. A second return, or one that is no temporary texture, is refused with an error line.
    static void ReleaseTemporary(RenderTexture* texture);

    /// Whether compute shaders may write it.
    bool enableRandomWrite = false;

    int DepthBits() const { return mDepthBits; }
    /// False for a size that no device takes. Drawing into it creates it too.
    bool Create();
    bool IsCreated() const { return mCreated; }

private:
    int mDepthBits;
    bool mCreated = false;
};

}  // namespace Quillory
