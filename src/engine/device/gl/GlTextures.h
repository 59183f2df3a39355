#pragma once

#include <array>
#include <map>

#include "engine/device/gl/GlCache.h"
#include "engine/drawing/FramePlan.h"

namespace Quillory {

/// Textures and targets in the device, each uploaded when it is used and has changed.
class GlTextures {
public:
    /// How a shader reads a texture. A sprite ends at its edges, and takes few of the smaller
    /// levels, where its neighbours would bleed in.
    enum class Use { Surface, Sprite, ShadowMap };

    GlTextures();
    GlTextures(const GlTextures&) = delete;
    ~GlTextures();

    /// Without a texture, or for one that the device cannot hold, one pixel of the plain colour.
    void Bind(int unit, const Texture* texture, Use use, const Vector4& plain);
    /// For a compute shader to write.
    void BindImage(int unit, const Texture* texture);
    /// Makes it the one that is drawn into, or read from. False, and an error line, when the device cannot.
    bool BindTarget(const PassTarget& target, bool toRead = false);
    bool CanRenderTo(GraphicsFormat format);
    /// While set, this target is the surface of the window.
    const RenderTexture* window = nullptr;

    void Sweep();
    size_t Count() const { return mCopies.Size(); }

private:
    struct Copy {
        Copy() = default;
        Copy(const Copy&) = delete;
        ~Copy() { Release(); }
        void Release();

        /// Either may be 0.
        unsigned color = 0, depth = 0;
        /// With both of them, once it was drawn into or read from.
        unsigned frame = 0;
        bool stencil = false, levels = false, reported = false;
        int width = 0, height = 0;
        uint32_t revision = 0;
    };

    Copy& Fresh(const Texture& texture);
    void Allocate(Copy& copy, const Texture& texture) const;
    unsigned Sampler(int minify, int magnify, int wrap, Use use);
    unsigned Plain(const Vector4& color);

    GlCache<Copy> mCopies;
    std::map<std::array<int, 4>, unsigned> mSamplers;
    std::map<uint32_t, unsigned> mPlain;
    /// For targets of two textures.
    unsigned mDrawFrame = 0, mReadFrame = 0;
    /// The texture and the sampler of each unit, since the last time that a texture was released.
    std::array<std::pair<unsigned, unsigned>, 32> mBound{};
    int mLongest = 0;
};

}  // namespace Quillory
