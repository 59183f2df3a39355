#pragma once

#include <array>
#include <map>

#include "engine/device/gl/GlCache.h"
#include "engine/drawing/FramePlan.h"

namespace Quillory {

/// Textures and render targets in GPU memory. A texture is uploaded when it is first used, and again after it has
/// changed.
class GlTextures {
public:
    /// How a shader reads a texture. Sprites never repeat, and only use the first two mip levels: in smaller levels,
    /// neighbouring sprites would bleed into each other.
    enum class Use { Surface, Sprite, ShadowMap };

    GlTextures();
    GlTextures(const GlTextures&) = delete;
    ~GlTextures();

    /// Binds a texture. If `texture` is null or the device doesn't support it, binds a single pixel of the colour
    /// `plain` instead.
    void Bind(int unit, const Texture* texture, Use use, const Vector4& plain);
    /// Binds a texture that a compute shader writes to.
    void BindImage(int unit, const Texture* texture);
    /// Binds a target for drawing or, if `toRead` is true, for reading. If the device doesn't support the target, logs
    /// an error and returns false.
    bool BindTarget(const PassTarget& target, bool toRead = false);
    bool CanRenderTo(GraphicsFormat format);
    /// If set, anything drawn into this target is drawn directly into the window instead.
    const RenderTexture* window = nullptr;

    void Sweep();
    size_t Count() const { return mCopies.Size(); }

private:
    struct Copy {
        Copy() = default;
        Copy(const Copy&) = delete;
        ~Copy() { Release(); }
        void Release();

        /// OpenGL names of the colour and depth textures. Either may be 0.
        unsigned color = 0, depth = 0;
        /// Framebuffer with the colour and depth textures. Created when the target is first drawn into or read from.
        unsigned frame = 0;
        bool stencil = false, levels = false, reported = false;
        int width = 0, height = 0;
        uint32_t revision = 0;
    };

    Copy& EnsureUploaded(const Texture& texture);
    void Allocate(Copy& copy, const Texture& texture) const;
    unsigned Sampler(int minify, int magnify, int wrap, Use use);
    unsigned SolidColor(const Vector4& color);

    GlCache<Copy> mCopies;
    std::map<std::array<int, 4>, unsigned> mSamplers;
    std::map<uint32_t, unsigned> mSolidColors;
    /// Framebuffers for targets whose colour and depth belong to separate render textures.
    unsigned mDrawFrame = 0, mReadFrame = 0;
    /// The texture and sampler bound to each unit. Cleared when textures are released, because OpenGL may reuse their
    /// names.
    std::array<std::pair<unsigned, unsigned>, 32> mBound{};
    int mMaxSize = 0;
};

}  // namespace Quillory
