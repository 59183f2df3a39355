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
    enum class Access { Draw, Read };
    /// Binds a target for drawing or for reading. If the device doesn't support the target, logs an error and returns
    /// false.
    bool BindTarget(const PassTarget& target, Access access);
    bool CanRenderTo(GraphicsFormat format);
    /// If set, anything drawn into this target is drawn directly into the window instead.
    const RenderTexture* window = nullptr;

    /// Releases the GPU copies of destroyed textures.
    void ReleaseDestroyed();
    size_t Count() const { return mCopies.Size(); }

private:
    struct Copy {
        Copy() = default;
        Copy(const Copy&) = delete;
        ~Copy() { Release(); }
        void Release();
        /// Binds the framebuffer, and creates it on the first call. Returns false if the device doesn't support it.
        bool BindFrame(unsigned binding);

        /// OpenGL names of the colour and depth textures. Either may be 0.
        unsigned color = 0, depth = 0;
        /// Framebuffer with the colour and depth textures. Created when the target is first drawn into or read from.
        unsigned frame = 0;
        /// Whether the depth texture also contains a stencil.
        bool stencil = false;
        /// Whether the colour texture has mipmaps.
        bool mipmaps = false;
        /// Whether an error has already been logged for this texture.
        bool reported = false;
        int width = 0, height = 0;
        /// Revision of the texture that was uploaded last.
        uint32_t revision = 0;
    };

    /// Returns the GPU copy of a texture. Uploads the texture if it is new or has changed.
    Copy& EnsureUploaded(const Texture& texture);
    /// Sends the texture's pixels to its copy. Returns false if the texture has too few.
    static bool UploadPixels(const Copy& copy, const Texture& texture);
    /// Creates the copy's textures in the size and format of `texture`. If the device doesn't support them, they stay
    /// 0.
    void Allocate(Copy& copy, const Texture& texture) const;
    /// Returns the OpenGL name of the sampler for reading the texture.
    unsigned SamplerFor(const Copy& copy, const Texture& texture, Use use);
    /// Returns the OpenGL name of a sampler with these settings. Creates it when it is first needed.
    unsigned Sampler(int minify, int magnify, int wrap, Use use);
    /// Returns the OpenGL name of a texture that only consists of one pixel.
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
